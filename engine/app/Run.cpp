#include "engine/app/App.h"
#include "engine/platform/Platform.h"

void App::Run() {
    int frames = Platform::Options().frames;
    for (int frame = 0; !Platform::IsQuitting() && (frames == 0 || frame < frames); frame++) Frame();
}
