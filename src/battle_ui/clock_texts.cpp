/*
 * Turns seconds into clock texts by rounding to whole thousandths first and then cutting with
 * integer division.
 */
#include "battle_ui/clock_texts.h"

#include <cmath>

#include "engine/interface/values.h"

// Rounded, as a float often lies just below its decimal: 4.35f is about 4.3499999, and cutting
// that directly would show 34 hundredths instead of 35.
static long thousandths(float seconds) { return std::lround(seconds * 1000.0); }
static std::string twoDigits(long number) { return ui::formatted(double(number), "00"); }

std::string ClockTexts::formatSecondsToDisplay(float seconds) {
    long whole = thousandths(seconds) / 1000;
    return twoDigits(whole / 60) + ":" + twoDigits(whole % 60);
}

std::string ClockTexts::formatSecondsLeft(float seconds) { return formatSecondsToDisplay(std::ceil(seconds)); }

std::string ClockTexts::formatSecondsWithHundredths(float seconds) {
    return twoDigits(thousandths(seconds) / 60'000) + ":" + formatHundredths(seconds);
}

std::string ClockTexts::formatHundredths(float seconds) {
    return twoDigits(thousandths(seconds) / 1000 % 60) + ":" + twoDigits(thousandths(seconds) % 1000 / 10);
}
