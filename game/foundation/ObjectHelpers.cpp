#include "game/foundation/ObjectHelpers.h"

#include "engine/audio/SoundSource.h"
#include "engine/interface/Selectable.h"
#include "engine/motion/Animator.h"
#include "engine/platform/Platform.h"
#include "engine/storage/Preferences.h"
#include "game/foundation/Locators.h"
#include "game/save/SaveManager.h"

REGISTER(AnimationHooks, DisableGameObject, PlayerPrefGameObjectHide, DestroyObjectIfDuplicateBehaviorExists,
         DisableButtonOnMobile, PlayAudioClipOnEnable, DeleteSaveOnStart, BossHealthBarIconLocator, HealAnimLocator,
         UpcomingEnemyViewLocator);

void AnimationHooks::EnableChildAnimator() {
    auto animators = object->GetAllInChildren<Animator>();
    if (!animators.empty()) animators.back()->SetEnabled(true);
}

void DisableGameObject::DisableParent() { object->Parent()->SetActive(false); }

void PlayerPrefGameObjectHide::Started() {
    if (incrementOnStart)
        IncrementCount();
    else
        CheckForDisable();
}

void PlayerPrefGameObjectHide::IncrementCount() {
    int count = Preferences::GetInt(playerPrefKey);
    if (count < 1000) Preferences::SetInt(playerPrefKey, count + 1);
    CheckForDisable();
}

void PlayerPrefGameObjectHide::CheckForDisable() {
    if (Preferences::GetInt(playerPrefKey) > threshold) object->SetActive(false);
}

void PlayerPrefGameObjectHide::ResetPlayerPref() { Preferences::SetInt(playerPrefKey, 0); }

void DestroyObjectIfDuplicateBehaviorExists::Created() {
    if (!TargetType) return;
    const TypeInfo& kind = TargetType->GetTypeInfo();
    for (auto& component : World::FindAll<Component>())
        if (component->object != object && &component->GetTypeInfo() == &kind) {
            if (Platform::Options().developmentBuild) Log::Info("Destroying " + object->name + ", duplicate found...");
            object->Destroy();
            return;
        }
}

void DisableButtonOnMobile::Started() {
    if (Platform::IsPhone()) Get<Button>()->interactable = false;
}

void PlayAudioClipOnEnable::Enabled() {
    if (auto source = object->GetInParents<SoundSource>()) source->PlayOneShot(audioClip);
}

void DeleteSaveOnStart::Started() { SaveManager::RequestDelete(); }
