#include "engine/storage/Files.h"

#include <emscripten.h>

// app/page/saving.js knows
EM_JS(bool, SavingFails, (), { return !!Module.savingFails; })
EM_JS(bool, SavingIsRefused, (), { return !!Module.savingIsRefused; })

bool Files::StorageLasts() { return !SavingFails(); }
bool Files::StorageIsBlocked() { return SavingIsRefused(); }
