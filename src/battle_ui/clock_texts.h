#pragma once

#include <string>

/// Times as the clocks of a battle show them. There are no hours, only more minutes, and a second that has not passed
/// is not counted.
namespace ClockTexts {

/// "01:15" for 75: minutes and seconds.
std::string formatSecondsToDisplay(float seconds);
/// The same for time that runs out: a second that has begun to pass is still there, and "00:00" is the end.
std::string formatSecondsLeft(float seconds);
/// "01:15:05" for 75.05.
std::string formatSecondsWithHundredths(float seconds);
/// "15:05" for 15.05, where minutes never matter.
std::string formatHundredths(float seconds);

}  // namespace ClockTexts
