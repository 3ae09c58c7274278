// In each page that a test opens: what can be pressed, by name, as Places.cpp tells it.
globalThis.places = () => {
  const isSeen = globalThis.Module?.calledRun && document.getElementById("cover").hidden;
  const lines = isSeen ? Module.ccall("Places", "string").split("\n") : [];
  return new Map(lines.map(line => line.split(" ")).map(([name, ...place]) => [name, place]));
};
