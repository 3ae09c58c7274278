#include "game/save/SaveObjectData.h"

void SaveObjectData::Save() { DataSerializer::Save(Name(), shared_from_this(), _saveType); }

void SaveObjectData::Delete() { DataSerializer::DeleteKey(Name(), _saveType); }
