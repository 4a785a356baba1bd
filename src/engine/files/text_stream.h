#pragma once

#include <string>

/// The binary stream of the published MS-NRBF format that holds one text and nothing else.
std::string toTextStream(const std::string& text);
/// Throws when the bytes are anything else: a stream could name any type, and this one only ever is a text.
std::string fromTextStream(const std::string& bytes);
