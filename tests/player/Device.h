#pragma once

#include "engine/app/App.h"
#include "engine/input/InputSource.h"

// What somebody plays on: the game in this process. In a browser tests/phone/InPage.cpp takes the place of Device.cpp.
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
