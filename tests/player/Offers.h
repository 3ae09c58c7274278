#pragma once

// Orbs and relics that runs were offered, and those that they took: what is never among them lies idle in its pool.
class Offers {
public:
    static void Look(); // at what is on the screen and in the player's hands
    static void Print();
    static void ShareAmongGames(); // before the first one
};
