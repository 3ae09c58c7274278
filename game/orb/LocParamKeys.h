#pragma once

#include <string_view>

// Names of the values in descriptions that several classes give or fill in.
struct LocParamKeys {
    static constexpr std::string_view THORN_INTENSITY = "THORN_INTENSITY", THORN_DAMAGE = "THORN_DAMAGE",
                                      BUFF_AMOUNT = "BUFF_AMOUNT", MULTIBALL_LEVEL = "MULTIBALL_LEVEL",
                                      MEMORB_DAMAGE = "MEM_DMG", MEMORB_DAMAGE_TOTAL = "MEM_DMG_TOTAL",
                                      MULTIHIT_LEVEL = "MULTIHIT_LEVEL", SHUFFLE_HITS = "SHUFFLE_HITS";
};
