#include "game/ui/common/CreditsText.h"

#include "engine/core/ContentFolder.h"

#include <fstream>
#include <sstream>

REGISTER(CreditsText);

void CreditsText::Created() {
    std::ostringstream text;
    text << std::ifstream(ContentFolder() / "texts" / "credits.txt").rdbuf();
    Get<Label>()->text = text.str();
}
