#pragma once

#include <string>

/// The calls that led to the last exception thrown on this thread, the innermost first, one a line. A sink of the log
/// that is given an exception finds here where it came from; it is empty when there was none since the last line.
std::string takeTrace();
