#include "engine/content/Content.h"
#include "engine/core/ContentFolder.h"
#include "engine/core/Scene.h"
#include "engine/dialogue/Conversation.h"
#include "engine/text/Localization.h"

#include <iostream>

// Makes everything there is in content. The build stops when something in it is wrong.
int main() {
    Content::Open();
    auto errors = Content::Check();
    World::Reset(); // with what scenes leave out of those they are made from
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
