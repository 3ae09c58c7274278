#include "engine/core/Random.h"

void RandomGenerator::Seed(int seed) {
    // Spread one number over the state; the constants are those of common integer mixing, any odd ones would do.
    uint32_t mixed = uint32_t(seed);
    for (uint32_t& word : _state) {
        mixed += 0x9e3779b9;
        uint32_t value = (mixed ^ (mixed >> 16)) * 0x85ebca6b;
        value = (value ^ (value >> 13)) * 0xc2b2ae35;
        word = value ^ (value >> 16);
    }
    _state[0] |= 1; // never all zero, or every draw would be zero
}

uint32_t RandomGenerator::Next() {
    _draws++;
    uint32_t t = _state[0] ^ (_state[0] << 11);
    _state = {_state[1], _state[2], _state[3], 0};
    return _state[3] = _state[2] ^ (_state[2] >> 19) ^ t ^ (t >> 8);
}
