#include "engine/storage/Files.h"

bool Files::AreKept() { return true; } // or writing would have failed
bool Files::AreRefused() { return false; }
