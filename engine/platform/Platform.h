#pragma once

#include <cstdint>
#include <functional>
#include <string>

struct SDL_Window;

enum class RunningKind { Computer, Mac, PlayStation, Xbox, Switch, Phone, Web, Editor };
enum class Edition { International, MainlandChina };

struct StartOptions {
    RunningKind kind = RunningKind::Computer;
    Edition edition = Edition::International;
    bool developmentBuild = false;
    // No window, no display and no sound device: tests and the test player.
    bool headless = false;
    // Seconds every frame lasts; 0 takes the real clock. Headless frames last a sixtieth unless told otherwise.
    float frameDuration = 0;
    int width = 1920, height = 1080;
    // Empty: the usual places.
    std::string contentFolder, dataFolder;
    std::string version = "1.0";
};

// Reads the program's arguments, say `--kind=phone --headless --size=2400x1080`. Throws std::runtime_error with a text
// for the player when one is not understood; `StartOptionsHelp` lists them all.
StartOptions ReadStartOptions(int count, const char* const* arguments);
std::string StartOptionsHelp();

// The machine the game runs on. What the display offers is in Display.h, what the player does in input/Input.h.
namespace Platform {

// Opens the window. Throws std::runtime_error when the machine offers none.
void Start(const StartOptions& options);
void Stop();

const StartOptions& Options();
inline RunningKind Kind() { return Options().kind; }
inline bool IsConsole() {
    return Kind() == RunningKind::PlayStation || Kind() == RunningKind::Xbox || Kind() == RunningKind::Switch;
}
inline bool IsPhone() { return Kind() == RunningKind::Phone; }
inline const std::string& Version() { return Options().version; }

// None when headless. It was made for OpenGL ES 2; the drawing code makes the context.
SDL_Window* Window();

// First thing in every frame: takes in what happened to the window and begins the frame's input.
void PumpEvents();
// Waits until the next frame is due and gives the seconds since the last one.
float NextFrame();

void Quit();
bool IsQuitting();
bool HasFocus();

// A phone may end a suspended program at any moment, so whatever has to last is stored on Suspending.
enum class Notice { FocusGained, FocusLost, Suspending, Resumed, Quitting };
// Called on the main thread. Returns a number to take the listener away with.
int Listen(std::function<void(Notice)> listener);
void Unlisten(int listener);

std::string Clipboard();
void SetClipboard(const std::string& text);
void OpenLink(const std::string& address);

// The picture at the pointer: rows of RGBA bytes from the top, and the pixel in it that points.
void SetPointerPicture(const uint8_t* pixels, int width, int height, int hotX, int hotY);
void UseSystemPointer();

// Kept for those who ask; the machine's own settings decide.
inline int sleepTimeout = 0;
inline bool runInBackground = false;

}
