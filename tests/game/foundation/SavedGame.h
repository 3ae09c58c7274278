#pragma once

#include "game/foundation/PersistentPlayerData.h"

#include <gtest/gtest.h>

// Keys and pads do in the test what they do in the game.
void ReadControls();

// A player's folder of its own for each test, and a program that has just started.
class SavedGame : public testing::Test {
protected:
    using SaveType = DataSerializer::SaveType;

    SavedGame();
    ~SavedGame() override;

    static void Restart(); // keeps the files
    static std::string Path(SaveType type) { return DataSerializer::GetFilePath(0, type); }

private:
    std::string _usualFolder;
};
