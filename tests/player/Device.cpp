#include "tests/player/Device.h"

Device::Device(const StartOptions& options) : _app(std::make_unique<App>(options)) {}
Device::~Device() = default;
void Device::Frame() { _app->Frame(); }
void Device::SavePicture(const std::filesystem::path& file) { _app->SavePicture(file); }
void Device::Touch(int finger, InputSource::TouchPhase phase, Vec2 place) {
    InputSource::FeedTouch(finger, phase, place);
}
