#include "game/ui/hud/BattleEffects.h"

#include "engine/audio/SoundSource.h"
#include "engine/motion/ParticleSystem.h"
#include "engine/view/Camera.h"
#include "game/attacks/DealsDamageImmediatlyOnPegHit.h"
#include "game/enemies/Projectile.h"
#include "game/foundation/ObjectPool.h"
#include "game/orb/CoinOrbBehaviours.h"
#include "game/orb/StatusOrbBehaviours.h"
#include "game/settings/SettingsManager.h"
#include "game/ui/common/TimescaleManager.h"

REGISTER(SlowDownTimeForAttack, BonusSpecialPegEffect, BonusSpecialPegEffectCreator, DirectAttackEffectCreator,
         SpinDoctorbPegEffect, SpinDoctorbPegEffectCreator, LineLightningBolt, ShakeCamAct4);

namespace {

float NormalSpeed() {
    auto timescale = TimescaleManager::Instance;
    auto settings = SettingsManager::Instance();
    return timescale && timescale->isSpedUp() && settings ? settings->SpeedupLevel : 1;
}

Routine DeactivateAfter(Ref<Object> shown, float seconds) {
    co_await Seconds{seconds};
    shown->SetActive(false);
}

}

void SlowDownTimeForAttack::Created() {
    if (auto projectile = Get<Projectile>())
        Listen(projectile->OnProjectileFired, &SlowDownTimeForAttack::OnProjectileFired);
}

void SlowDownTimeForAttack::OnProjectileFired(float fireLength) {
    auto to = [this](float from, float scale, float seconds, Ease ease) {
        auto pace = std::make_shared<float>(from);
        return Tween::To(
                   Ref(this), [pace] { return *pace; }, [pace](float value) { Time::SetScale(*pace = value); }, scale,
                   seconds)
            .SetEase(ease);
    };
    float delay = fireLength == -1 ? 0.1f : fireLength - goToSlowedTimeScaleLength, normal = NormalSpeed();
    Sequence(this)
        .Pause(std::max(delay, 0.0f))
        .Append(to(normal, slowedTimeScale, goToSlowedTimeScaleLength, Ease::OutQuad))
        .Pause(midSlowdownDelay)
        .Append(to(slowedTimeScale, normal, returnToNormalTimeScaleLength, Ease::InQuad))
        .OnEnd([] { Time::SetScale(NormalSpeed()); });
}

void BonusSpecialPegEffect::PlayEffect(Peg::PegType pegType, Vec3 pos, bool bombIsRigged) {
    struct Look {
        Peg::PegType type;
        Color color;
        const SoundClip* sound;
    };
    const Look looks[] = {
        {Peg::PegType::CRIT, _critColor, _critClip},
        {Peg::PegType::BOMB, bombIsRigged ? _bombRiggedColor : _bombColor, bombIsRigged ? _bombRiggedClip : _bombClip},
        {Peg::PegType::RESET, _refreshColor, _refreshClip},
        {Peg::PegType::MAX_HP, _maxHPColor, _maxHPClip}};
    auto look = std::ranges::find(looks, pegType, &Look::type);
    if (look == std::end(looks)) return object->SetActive(false);
    object->SetPosition(pos);
    auto particles = Get<ParticleSystem>();
    particles->color = look->color;
    particles->Restart();
    float seconds = particles->lifetime.max;
    if (auto source = Get<SoundSource>(); source && look->sound) {
        source->PlayOneShot(look->sound);
        seconds = std::max(seconds, look->sound->Length());
    }
    StartRoutine(DeactivateAfter(object, seconds + 0.65f));
}

void BonusSpecialPegEffectCreator::Enabled() {
    Listen(Peg::OnPegTypeConverted, &BonusSpecialPegEffectCreator::HandlePegTypeConverted);
}

void BonusSpecialPegEffectCreator::HandlePegTypeConverted(Peg::PegType pegType, Vec3 position, bool isBombRigged) {
    auto effect = Get<ObjectPool>()->GetPooledObject<BonusSpecialPegEffect>();
    if (!effect) return;
    effect->object->SetActive(true);
    effect->PlayEffect(pegType, position, isBombRigged);
}

void DirectAttackEffectCreator::Enabled() {
    Listen(DealsDamageImmediatlyOnPegHit::OnDirectDamageDealt, &DirectAttackEffectCreator::OnDirectDamageDealt);
    Listen(CoinsContributeToDamage::OnCoinDirectDamageDealt, &DirectAttackEffectCreator::OnDirectDamageDealt);
}

void DirectAttackEffectCreator::OnDirectDamageDealt(Vec3 position, Vec3 scale, Ref<Object> effect) {
    if (!effect) return;
    auto pool = Get<ObjectPool>();
    if (pool->Prefab != effect) {
        pool->DestroyAllPooledObjects();
        pool->CreatePool(pool->poolAmount, effect);
    }
    auto shown = pool->GetPooledObject();
    if (!shown) return;
    shown->SetPosition(position);
    shown->SetLocalScale(scale);
    auto source = shown->Get<SoundSource>();
    float pitch = source ? source->Pitch() : 1;
    if (source) source->SetPitch(pitch + VisualRandom.Range(-0.1f, 0.1f));
    shown->SetActive(true);
    if (source) source->SetPitch(pitch);
}

void SpinDoctorbPegEffect::PlayEffect(Vec3 pos, bool isFlippingFromNegativeToPositive) {
    object->SetPosition(pos);
    auto& played =
        isFlippingFromNegativeToPositive ? _negativeToPositiveParticleSystems : _positiveToNegativeParticleSystems;
    auto& others =
        isFlippingFromNegativeToPositive ? _positiveToNegativeParticleSystems : _negativeToPositiveParticleSystems;
    for (auto& particles : others) particles->object->SetActive(false);
    float longest = 0;
    for (auto& particles : played) {
        particles->object->SetActive(true);
        particles->Restart();
        longest = std::max(longest, particles->lifetime.max);
    }
    StartRoutine(DeactivateAfter(object, longest));
}

void SpinDoctorbPegEffectCreator::Enabled() {
    Listen(FlipDowngradesAndHeal::OnSpinDoctorbFlippedPeg, &SpinDoctorbPegEffectCreator::OnSpinDoctorbFlippedPeg);
}

void SpinDoctorbPegEffectCreator::OnSpinDoctorbFlippedPeg(Ref<Peg> peg, bool isFlippingFromNegativeToPositive) {
    auto effect = peg ? Get<ObjectPool>()->GetPooledObject<SpinDoctorbPegEffect>() : nullptr;
    if (!effect) return;
    effect->object->SetActive(true);
    effect->PlayEffect(peg->GetCenterOfPeg(), isFlippingFromNegativeToPositive);
}

void LineLightningBolt::Enabled() {
    float step = length / float(numberOfPoints);
    _positions.assign(size_t(positionSets), std::vector<Vec2>(size_t(numberOfPoints)));
    for (auto& line : _positions) {
        line.back() = {length, 0};
        for (int i = 1; i < numberOfPoints - 1; i++) {
            float x = step * float(i) + VisualRandom.Range(0.0f, step * 0.25f);
            bool up = VisualRandom.Range(0, 2) == 1;
            float height = VisualRandom.Range(minHeight, maxHeight);
            line[size_t(i)] = {x, up ? height : -height};
        }
    }
}

void LineLightningBolt::Frame() {
    if (_timer <= interval) {
        _timer += Time::Delta();
        return;
    }
    _timer = 0;
    Get<LineRenderer>()->points = _positions[size_t(index)];
    index = (index + 1) % positionSets;
}

void ShakeCamAct4::DoShake() {
    if (auto camera = Camera::Main()) Tween::ShakePosition(camera->object, 0.05f, {1, 1}, 100, 20, false);
}
