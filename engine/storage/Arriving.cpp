#include "engine/storage/Files.h"

bool Files::HasArrived(const std::string&) { return true; }
