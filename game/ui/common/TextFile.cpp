#include "game/ui/common/TextFile.h"

#include "engine/core/ContentFolder.h"
#include "engine/interface/Label.h"
#include "engine/storage/Files.h"

REGISTER(TextFile);

void TextFile::Created() {
    auto path = ContentFolder() / "texts" / file;
    if (auto text = Files::ReadText(path.string()))
        Get<Label>()->text = *text;
    else
        Log::Error("There is no " + path.string());
}
