#pragma once

#include <compare>

// What has to happen to saved files of earlier versions.
struct MigrationManager {
    struct Version {
        int major, minor;
        auto operator<=>(const Version&) const = default;
    };
    // The steps of the given version and of all later ones.
    static void CheckAndRunMigrations(Version from);

    static void DeleteRunDataFromBaseFile();
    static void CleanupRunStatistics();
    static void ForceTwoTimesSpeed();
};
