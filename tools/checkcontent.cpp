#include "engine/content/Content.h"
#include "engine/core/ContentFolder.h"
#include "engine/core/Scene.h"
#include "engine/dialogue/Conversation.h"
#include "engine/text/Localization.h"

#include <iostream>

namespace {

// Makes everything there is, in the common game or an edition.
std::vector<std::string> ObjectErrors(const std::string& edition) {
    contentEdition = edition;
    Content::Open();
    auto errors = Content::Check();
    World::Reset(); // with what scenes leave out of those they are made from
    return errors;
}

}

// The build stops when something in the content is wrong.
int main() {
    auto errors = ObjectErrors("");
    if (errors.empty())
        for (auto& edition : std::filesystem::directory_iterator(ContentFolder() / "editions"))
            for (auto& error : ObjectErrors(edition.path().filename())) errors.push_back(error);
    try {
        Localization::Load(ContentFolder() / "texts");
    } catch (const std::exception& error) {
        errors.push_back(error.what());
    }
    auto conversationErrors = Conversation::Open(ContentTexts("conversations"));
    errors.insert(errors.end(), conversationErrors.begin(), conversationErrors.end());
    for (const std::string& error : errors) std::cout << error << '\n';
    return errors.empty() ? 0 : 1;
}
