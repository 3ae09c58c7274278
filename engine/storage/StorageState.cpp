#include "engine/storage/Files.h"

bool Files::StorageLasts() { return true; } // or writing would have failed
bool Files::StorageIsBlocked() { return false; }
