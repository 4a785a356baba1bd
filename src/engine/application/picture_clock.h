#pragma once

/// How much time passes from one picture to the next, as the player sees it. A screen shows pictures at an even beat,
/// while the clock that a program can read trembles around it; motion that went by the latter would tremble, too.
class PictureClock {
public:
    /// `measured` seconds have passed. The rate is that of the screen when pictures wait for it, otherwise 0.
    double next(double measured, int rate);

private:
    /// Seconds that were measured and not yet given out.
    double left = 0;
};
