#include <cstdio>

#include "devtools/content/content_checks.h"

/// Checks everything that the game loads, or only what is named: tools/content [check ...]
int main(int count, char** arguments) {
    size_t found = 0;
    for (auto& check : content::checks()) {
        bool wanted = count == 1;
        for (int i = 1; i < count; ++i) wanted |= check.name == std::string(arguments[i]);
        if (!wanted) continue;
        auto faults = check.run();
        found += faults.size();
        std::printf("%s: %s\n", check.name,
                    faults.empty() ? "all well" : (std::to_string(faults.size()) + " faults").c_str());
        for (auto& fault : faults) std::printf("  %s\n", fault.c_str());
    }
    return found > 0;
}
