#include "game/input/ButtonGraphicMapper.h"

#include "engine/input/Input.h"
#include "engine/interface/Label.h"
#include "engine/platform/Platform.h"
#include "game/foundation/ListExtensions.h"
#include "game/input/ControllerInputManager.h"

REGISTER(ControllerIconMapping, ButtonGraphicMapper);

using PromptsStyle = SettingsManager::ButtonPromptsStyle;

static bool PromptsAre(PromptsStyle style) {
    auto settings = SettingsManager::Instance();
    return settings && settings->AnimateButtonPrompts == style;
}

ButtonGraphicMapper::PadFamily ButtonGraphicMapper::FamilyOf(RunningKind machine, PadFamily setting,
                                                             const std::string& hardware) {
    static const std::vector<std::string> ofSwitch{
        "7bf3154b-9db8-4d52-950f-cd0eed8a5819", "1fbdd13b-0795-4173-8a95-a2a75de9d204",
        "521b808c-0248-4526-bc10-f1d16ee76bf1", "3eb01142-da0e-4a86-8ae8-a15c2b1f2a04",
        "605dc720-1b38-473d-a459-67d5857aa6ea"};
    static const std::vector<std::string> ofPlaystation{
        "65ea105c-6390-4d11-a49b-13a402b1f2d9", "274096a0-b4d5-413f-bb4c-7dd68cae6f0f",
        "d2aef070-7caa-42ff-b2dc-daac7e4a62b4", "1b5a521b-6833-4c54-ab6c-bac653c93e9c",
        "5286706d-19b4-4a45-b635-207ce78d8394", "a75d195b-27a8-41ac-97db-2bd5a649a817",
        "c3ad3cad-c7cf-4ca8-8c2e-e3df8d9960bb", "7c338d42-ec21-4402-84ed-7ab547343c19",
        "71dfe6c8-9e81-428f-a58e-c7e664b7fbed", "cd9718bf-a87a-44bc-8716-60a0def28a9f"};
    if (machine == RunningKind::PlayStation) return PadFamily::Playstation;
    if (machine == RunningKind::Xbox) return PadFamily::Xbox;
    if (machine == RunningKind::Switch) return PadFamily::Switch;
    if (setting != PadFamily::Auto) return setting;
    if (Contains(ofSwitch, hardware)) return PadFamily::Switch;
    return Contains(ofPlaystation, hardware) ? PadFamily::Playstation : PadFamily::Xbox;
}

void ButtonGraphicMapper::SetIconMapping(const Ref<ControllerIconMapping>& mapping) {
    _controllerIconMapping = mapping;
    Refresh();
}

void ButtonGraphicMapper::Enabled() {
    _image = Get<Image>();
    Listen(ControllerInputManager::OnInputTypeChanged, &ButtonGraphicMapper::Refresh);
    Refresh();
}

void ButtonGraphicMapper::ChoosePictures() {
    auto& pictures = *_controllerIconMapping;
    if (ControllerInputManager::primaryInputType() != InputType::Controller) {
        _primarySprite = pictures.keyboardIcon();
        _secondarySprite = pictures.keyboardIconPressed();
        return;
    }
    auto settings = SettingsManager::Instance();
    switch (FamilyOf(Platform::Kind(), settings ? settings->ControllerInput : PadFamily::Auto,
                     Input::PadHardware(Input::LastActivePad()))) {
    case PadFamily::Switch:
        _primarySprite = pictures.switchIcon();
        _secondarySprite = pictures.switchIconPressed();
        break;
    case PadFamily::Playstation:
        _primarySprite = pictures.psIcon();
        _secondarySprite = pictures.psIconPressed();
        break;
    default:
        _primarySprite = pictures.xboxIcon();
        _secondarySprite = pictures.xboxIconPressed();
    }
}

bool ButtonGraphicMapper::IsHidden() const {
    InputType type = ControllerInputManager::primaryInputType();
    return PromptsAre(PromptsStyle::Off) || type == InputType::Touch || (_hideIfUsingMouse && type == InputType::Mouse);
}

void ButtonGraphicMapper::Refresh() {
    if (!_image || !_controllerIconMapping) return;
    bool byMouse = ControllerInputManager::primaryInputType() == InputType::Mouse;
    ChoosePictures();
    ShowPicture(true);
    _image->SetEnabled(!_mouseText && !IsHidden());
    if (_mouseText) _mouseText->object->SetActive(byMouse);
    if (_mouseIcon) _mouseIcon->SetEnabled(byMouse);
}

void ButtonGraphicMapper::ShowPicture(bool primary) {
    _isPrimary = primary;
    _image->sprite = primary ? _primarySprite : _secondarySprite;
    _toggleTimer = _animationFrameTime;
}

void ButtonGraphicMapper::Frame() {
    bool hidden = IsHidden();
    _image->SetEnabled(!hidden);
    if (hidden) return;
    if (PromptsAre(PromptsStyle::Static)) {
        if (!_isPrimary) ShowPicture(true);
    } else if (_animationFrameTime > 0 && _secondarySprite) {
        _toggleTimer -= Time::UnscaledDelta();
        if (_toggleTimer < 0) ShowPicture(!_isPrimary);
    }
}
