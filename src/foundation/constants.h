#pragma once

/// The fixed values that the whole game shares.
class Constants {
public:
#ifdef NDEBUG
    static constexpr bool isEditorOrDebug = false;
#else
    /// A development build: it logs, and writes its saves so that people can read them.
    static constexpr bool isEditorOrDebug = true;
#endif
    static inline bool enableLogging = isEditorOrDebug;
};
