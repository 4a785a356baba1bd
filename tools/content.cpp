#include <cstdio>
#include <set>

#include "devtools/content/content_checks.h"
#include "engine/base/log.h"
#include "engine/math/random.h"
#include "foundation/defaults_service.h"

/// Checks everything that the game loads, or only what is named: tools/content [check ...]
int main(int count, char** names) try {
    logOnlyErrors();
    DefaultsService::init();  // all else builds on it, and would repeat what is wrong there
    std::set<std::string> wanted(names + 1, names + count);
    const bool isAllWanted = wanted.empty();
    size_t found = 0;
    for (auto& check : content::checks()) {
        if (!isAllWanted && !wanted.erase(check.name)) continue;
        std::printf("%s: ", check.name);
        std::fflush(stdout);  // so that one which crashes is named
        content::Faults faults;
        Random::seed(1);  // scenes draw lots, and each run says the same
        content::collect(faults, [&] { faults = check.run(); });
        found += faults.size();
        std::printf("%s\n", faults.empty() ? "all well" : (std::to_string(faults.size()) + " faults").c_str());
        for (auto& fault : faults) std::printf("  %s\n", fault.c_str());
    }
    for (const std::string& unknown : wanted) std::fprintf(stderr, "content: there is no check %s\n", unknown.c_str());
    return found > 0 || !wanted.empty();
} catch (const std::exception& problem) {
    std::fprintf(stderr, "content: %s\n", problem.what());
    return 1;
}
