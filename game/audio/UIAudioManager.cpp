#include "game/audio/UIAudioManager.h"

#include "engine/interface/Toggle.h"
#include "game/audio/ButtonHandleHover.h"
#include "game/audio/UISfx.h"

REGISTER(UIAudioManager, UIToggleClickEventDispatcher);

void UIAudioManager::Created() {
    if (!_uiAudioSource) _uiAudioSource = Get<SoundSource>();
}

void UIAudioManager::Enabled() {
    Listen(UIButtonClickEventDispatcher::OnUIButtonClicked, &UIAudioManager::PlayClickSound);
    Listen(UIButtonClickEventDispatcher::OnUIButtonCustomSfx, &UIAudioManager::PlayCustomSound);
    Listen(ButtonHandleHover::OnUIButtonHover, &UIAudioManager::PlayHoverSound);
    Listen(InvalidSelectionSfxRequested, &UIAudioManager::PlayInvalidSelectionSfx);
}

void UIAudioManager::Started() { StartRoutine(EnableHoverSound()); }

Routine UIAudioManager::EnableHoverSound() {
    co_await NextFrame();
    _hoverSoundEnabled = true;
}

const SoundClip* UIAudioManager::ClipOf(ButtonSfx sound) const {
    switch (sound) {
    case ButtonSfx::Confirm:
        return uiSfx->ConfirmButtonClickSound;
    case ButtonSfx::Back:
        return uiSfx->BackButtonClickSound;
    case ButtonSfx::Open:
        return uiSfx->WindowOpenSound;
    case ButtonSfx::Close:
        return uiSfx->WindowCloseSound;
    case ButtonSfx::AddOrb:
        return uiSfx->AddOrbSound;
    case ButtonSfx::UpgradeOrb:
        return uiSfx->UpgradeOrbSound;
    case ButtonSfx::RemoveOrb:
        return uiSfx->RemoveOrbSound;
    case ButtonSfx::AddRelic:
        return uiSfx->AddRelicSound;
    default:
        return uiSfx->ButtonClickSound;
    }
}

void UIAudioManager::PlayClickSound(ButtonSfx sound) { _uiAudioSource->PlayOneShot(ClipOf(sound)); }
void UIAudioManager::PlayCustomSound(const SoundClip* clip) { _uiAudioSource->PlayOneShot(clip); }
void UIAudioManager::PlayInvalidSelectionSfx() { _uiAudioSource->PlayOneShot(uiSfx->InvalidSelectionSound); }

void UIAudioManager::PlayHoverSound(int noteOffset) {
    _pitchableAudioSource->SetPitch(HoverPitch(noteOffset));
    if (_hoverSoundEnabled) _pitchableAudioSource->PlayOneShot(uiSfx->HoverSound);
}

void UIToggleClickEventDispatcher::Enabled() {
    Listen(Get<Toggle>()->onChanged, [this](bool) {
        if (sfxOverride)
            UIButtonClickEventDispatcher::OnUIButtonCustomSfx(sfxOverride);
        else
            UIButtonClickEventDispatcher::OnUIButtonClicked(buttonSfx);
    });
}
