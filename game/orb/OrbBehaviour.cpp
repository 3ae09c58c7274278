#include "game/orb/OrbBehaviour.h"

#include "engine/text/Localize.h"
#include "game/orb/PachinkoBall.h"

void OrbBehaviour::Created() { _pachinkoBall = Get<PachinkoBall>(); }

bool OrbBehaviour::OnRealOrb() const { return _pachinkoBall && !_pachinkoBall->IsDummy; }

void OrbBehaviour::PublishOn(const Object& orb, std::string_view name, const std::string& value) {
    if (auto parameters = orb.Get<LocalizationParams>())
        parameters->Set(name, value);
    else
        Log::Warning(orb.name + " does not have loc param manager   ");
}

void PegHitBehaviour::Enabled() {
    if (_pachinkoBall) Listen(_pachinkoBall->OnPachinkoBallPegHit, &PegHitBehaviour::PegHit);
}
