#include "engine/content/Content.h"

#include <iostream>

// Makes everything there is in content. The build stops when something in it is wrong.
int main() {
    Content::Open();
    auto errors = Content::Check();
    for (const std::string& error : errors) std::cout << error << '\n';
    return errors.empty() ? 0 : 1;
}
