#pragma once

/// The short name of the commit that this program was built from; empty when that was outside of git.
extern const char* const buildCommit;
