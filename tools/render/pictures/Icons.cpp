#include "Icons.h"
#include <cmath>
#include <cstring>
#include <fstream>
#include <nlohmann/json.hpp>
#include <numbers>

Icons::Icons(const std::string& jsonFile) {
    std::ifstream file(jsonFile);
    if (!file) throw std::runtime_error("cannot read " + jsonFile + "; tools/setup installs it");
    nlohmann::json icons = nlohmann::json::parse(file).at("icons");
    for (auto& [name, icon] : icons.items()) {
        const std::string& body = icon.at("body").get_ref<const std::string&>();
        size_t start = body.find(" d=\"") + 4;
        _paths[name] = body.substr(start, body.find('"', start) - start);
    }
}

const std::string& Icons::Find(const std::string& name) const {
    if (auto found = _paths.find(name); found != _paths.end()) return found->second;
    std::string similar;
    int count = 0;
    for (auto& [other, path] : _paths)
        if (other.find(name.substr(0, name.find('-'))) != other.npos && ++count <= 12) similar += " " + other;
    throw std::runtime_error("unknown icon \"" + name + "\"" + (count ? "; there are:" + similar : ""));
}

namespace {

// Reads numbers that may follow each other without a separator ("1.5.5-3").
class PathReader {
public:
    explicit PathReader(const std::string& text) : _at(text.c_str()) {}

    char Command(char previous) {
        Skip();
        if (std::isalpha(uint8_t(*_at))) return *_at++;
        if (*_at == 0) return 0;
        if (previous == 0 || previous == 'Z' || previous == 'z') return *_at;
        // Further pairs after a move are lines.
        return previous == 'M' ? 'L' : previous == 'm' ? 'l' : previous;
    }
    double Number() {
        Skip();
        char* end = nullptr;
        double number = std::strtod(_at, &end);
        if (end == _at) throw std::runtime_error("a path has a command with too few numbers");
        _at = end;
        return number;
    }
    bool Switch() {
        Skip();
        return *_at++ == '1';
    }

private:
    void Skip() {
        while (*_at == ' ' || *_at == ',' || *_at == '\n') ++_at;
    }
    const char* _at;
};

struct Point {
    double x = 0, y = 0;
};

// The arc from one point to another, turned into centre and angles.
void AddArc(cairo_t* cr, Point from, Point to, double radiusX, double radiusY, double tilt, bool large, bool sweep) {
    if (radiusX == 0 || radiusY == 0) return cairo_line_to(cr, to.x, to.y);
    double cosine = std::cos(tilt), sine = std::sin(tilt);
    double halfX = (from.x - to.x) / 2, halfY = (from.y - to.y) / 2;
    double x = (cosine * halfX + sine * halfY) / radiusX, y = (cosine * halfY - sine * halfX) / radiusY;
    double length = x * x + y * y;
    if (length == 0) return;
    if (length > 1) {
        radiusX *= std::sqrt(length), radiusY *= std::sqrt(length);
        x /= std::sqrt(length), y /= std::sqrt(length);
        length = 1;
    }
    double factor = std::sqrt(1 / length - 1) * (large == sweep ? -1 : 1);
    double centreX = factor * y, centreY = -factor * x;

    cairo_matrix_t before;
    cairo_get_matrix(cr, &before);
    cairo_translate(cr, (from.x + to.x) / 2, (from.y + to.y) / 2);
    cairo_rotate(cr, tilt);
    cairo_scale(cr, radiusX, radiusY);
    double start = std::atan2(y - centreY, x - centreX), end = std::atan2(-y - centreY, -x - centreX);
    (sweep ? cairo_arc : cairo_arc_negative)(cr, centreX, centreY, 1, start, end);
    cairo_set_matrix(cr, &before);
}

}

void AddPath(cairo_t* cr, const std::string& commands) {
    PathReader reader(commands);
    Point start, at, control;
    char previous = 0;
    while (char command = reader.Command(previous)) {
        bool relative = std::islower(uint8_t(command));
        Point origin = relative ? at : Point{};
        auto point = [&] {
            double x = reader.Number();
            return Point{origin.x + x, origin.y + reader.Number()};
        };
        // A smooth curve goes on in the direction of the last one.
        auto mirrored = [&](const char* curves) {
            return previous && std::strchr(curves, previous) ? Point{2 * at.x - control.x, 2 * at.y - control.y} : at;
        };
        auto cubic = [&](Point first, Point second, Point end) {
            cairo_curve_to(cr, first.x, first.y, second.x, second.y, end.x, end.y);
            control = second, at = end;
        };
        auto quadratic = [&](Point middle, Point end) {
            auto towards = [middle](Point p) {
                return Point{p.x + (middle.x - p.x) * 2 / 3, p.y + (middle.y - p.y) * 2 / 3};
            };
            cubic(towards(at), towards(end), end);
            control = middle;
        };
        switch (std::toupper(uint8_t(command))) {
        case 'M':
            at = start = point();
            cairo_move_to(cr, at.x, at.y);
            break;
        case 'L':
            at = point(), cairo_line_to(cr, at.x, at.y);
            break;
        case 'H':
            at.x = origin.x + reader.Number(), cairo_line_to(cr, at.x, at.y);
            break;
        case 'V':
            at.y = origin.y + reader.Number(), cairo_line_to(cr, at.x, at.y);
            break;
        case 'C': {
            Point first = point(), second = point();
            cubic(first, second, point());
            break;
        }
        case 'S': {
            Point first = mirrored("CcSs"), second = point();
            cubic(first, second, point());
            break;
        }
        case 'Q': {
            Point middle = point();
            quadratic(middle, point());
            break;
        }
        case 'T': {
            Point middle = mirrored("QqTt");
            quadratic(middle, point());
            break;
        }
        case 'A': {
            double radiusX = reader.Number(), radiusY = reader.Number();
            double tilt = reader.Number() * std::numbers::pi / 180;
            bool large = reader.Switch(), sweep = reader.Switch();
            Point end = point();
            AddArc(cr, at, end, std::abs(radiusX), std::abs(radiusY), tilt, large, sweep);
            at = end;
            break;
        }
        case 'Z':
            cairo_close_path(cr);
            at = start;
            break;
        default:
            throw std::runtime_error(std::string("a path has the unknown command ") + command);
        }
        previous = command;
    }
}

Extents PathExtents(const std::string& commands) {
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_A8, 1, 1);
    cairo_t* cr = cairo_create(surface);
    AddPath(cr, commands);
    Extents extents;
    cairo_path_extents(cr, &extents.left, &extents.top, &extents.right, &extents.bottom);
    cairo_destroy(cr);
    cairo_surface_destroy(surface);
    return extents;
}
