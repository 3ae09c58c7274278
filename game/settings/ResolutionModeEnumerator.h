#pragma once

#include "engine/platform/Display.h"
#include "game/settings/CarouselOptions.h"

class Toggle;

// Steps through the resolutions that the display offers in the chosen screen mode.
class ResolutionModeEnumerator : public Component {
    FIELDS(ResolutionModeEnumerator, Component, ResolutionText, RightArrowButton, LeftArrowButton)
    OPERATIONS(&ResolutionModeEnumerator::ScrollResolutionLeft, &ResolutionModeEnumerator::ScrollResolutionRight)

public:
    static const std::vector<Resolution> SupportedWindowedResolutions;
    Ref<Label> ResolutionText;
    Ref<Object> RightArrowButton, LeftArrowButton;

    void SetUpResolutions();
    void SetAvailableResolutionOptions(ScreenMode mode);
    void ScrollResolutionLeft() { Step(-1); }
    void ScrollResolutionRight() { Step(1); }
    Resolution GetSelectedResolution() const;
    static bool IsWindowed(); // as it is chosen
    static Resolution GetResolution(int width, int height) { return {width, height, 60}; }
    static bool AreResolutionsEqual(const Resolution& a, const Resolution& b); // but for the rate

    const std::vector<Resolution>& activeResolutions() const { return _activeResolutions; }

    void Enabled() override;
    void Frame() override;

private:
    void BuildWindowedResolutions();
    void Offer(const Resolution& resolution);
    void Show();
    void Step(int by);
    std::vector<Resolution> _activeResolutions, _windowedResolutions;
    int _displayedResolutionIndex = 0;
    AxisStep _axis;
    bool _isUsingCustomResolution = false; // the last one is the window's own size, which no list has
};

// Chooses one screen mode; the resolutions follow.
class ScreenModeToggle : public Component {
    FIELDS(ScreenModeToggle, Component, ScreenMode, ResolutionModeEnumerator, _toggle)

public:
    ::ScreenMode ScreenMode{};
    Ref<::ResolutionModeEnumerator> ResolutionModeEnumerator;
    void SetFullscreenMode(bool on);
    void Enabled() override;

private:
    Ref<Toggle> _toggle; // on its object when none
};

// The same for content to call.
class ScreenModeEnumerator : public Component {
    FIELDS(ScreenModeEnumerator, Component, ResolutionModeEnumerator)
    OPERATIONS(&ScreenModeEnumerator::SetScreenModeStatus)

public:
    Ref<::ResolutionModeEnumerator> ResolutionModeEnumerator;
    bool GetScreenModeStatus(ScreenMode mode) const;
    void SetScreenModeStatus(ScreenMode mode);
};
