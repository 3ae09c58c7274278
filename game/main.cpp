#include "engine/app/App.h"

int main(int count, char** arguments) { return App::Main(count, arguments); }
