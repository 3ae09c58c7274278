#include "engine/storage/Files.h"

#include <emscripten.h>

EM_JS(bool, SavingFails, (), { return !!Module.savingFails; }) // app/page/saving.js knows

bool Files::AreKept() { return !SavingFails(); }
