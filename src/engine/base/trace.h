#pragma once

#include <string>

/// The calls that led to the last exception thrown on this thread, the innermost first, one a line. Empty when
/// there was none since the last call.
std::string takeTrace();
