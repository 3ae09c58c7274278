#pragma once
#include <cairo.h>
#include <map>
#include <string>

// The silhouettes of the icon package: one path each, on a grid of 512.
class Icons {
public:
    explicit Icons(const std::string& jsonFile);
    // The path's commands, as in an SVG file.
    const std::string& Find(const std::string& name) const;

private:
    std::map<std::string, std::string> _paths;
};

// Adds a path written in SVG's short form to the current path.
void AddPath(cairo_t* cr, const std::string& commands);

struct Extents {
    double left = 0, top = 0, right = 0, bottom = 0;
    double Width() const { return right - left; }
    double Height() const { return bottom - top; }
};
Extents PathExtents(const std::string& commands);
