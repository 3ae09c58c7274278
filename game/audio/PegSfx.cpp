#include "game/audio/PegSfx.h"

#include "game/audio/EnemySfx.h"
#include "game/audio/PlayerSfx.h"
#include "game/pegboard/Peg.h"

REGISTER(PegSfx, PegSlimeSfx, EnemySfx, PlayerSfx);

const SoundClip* PegSfx::GetAudioClip(Peg::PegType type) const {
    switch (type) {
    case Peg::PegType::CRIT:
        return CritPegSfx;
    case Peg::PegType::RESET:
        return ResetPegSfx;
    case Peg::PegType::BOUNCER:
        return BouncerSfx;
    case Peg::PegType::SPINFECTION:
        return SpinfectionPegSfx;
    case Peg::PegType::CRYSTAL:
        return VisualRandom.Pick(CrystalPegBreakingClips);
    default:
        return RegularPegSfx;
    }
}
