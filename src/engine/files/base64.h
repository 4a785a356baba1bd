#pragma once

#include <string>

/// Bytes as plain letters, with the standard alphabet and padding.
std::string toBase64(const std::string& bytes);
/// Throws when the text is anything else.
std::string fromBase64(const std::string& text);
