#pragma once

#include "engine/app/App.h"
#include "engine/input/InputSource.h"

// What somebody plays on: the game in this process. Where a browser runs it, tests/phone/Page.cpp takes this file's
// place.
class Device {
public:
    explicit Device(const StartOptions& options);
    ~Device();

    void Frame(); // until it is over
    void SavePicture(const std::filesystem::path& file);
    static void Touch(int finger, InputSource::TouchPhase phase, Vec2 place); // in pixels

private:
    std::unique_ptr<App> _app;
};
