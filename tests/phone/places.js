// In each page that a test opens: what can be pressed, by name, as Places.cpp tells it.
globalThis.places = () => new Map(globalThis.Module?.calledRun && document.getElementById("cover").hidden
  ? Module.ccall("Places", "string").split("\n").map(line => line.split(" ")).map(([name, ...place]) => [name, place]) : []);
