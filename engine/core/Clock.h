#pragma once

// What stands behind Time. Only the frame loop writes it.
struct Clock {
    static inline double now = 0, unscaledNow = 0;
    static inline float delta = 0, unscaledDelta = 0, scale = 1;
    static inline int frames = 0;
};
