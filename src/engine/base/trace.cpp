/*
 * Records the calls at a throw as bare addresses, and looks up their names only when takeTrace
 * asks. Each thread has its own record, which its next throw overwrites.
 */
#include "engine/base/trace.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <cstdlib>
#include <memory>
#include <typeinfo>

static constexpr int mostCalls = 40;
static thread_local void* calls[mostCalls];
static thread_local int callCount = 0;

/// Stands in front of the `__cxa_throw` of the language's library, which does the throwing.
extern "C" void __cxa_throw(void* thrown, std::type_info* type, void (*destroy)(void*)) {
    using Throw = void (*)(void*, std::type_info*, void (*)(void*));
    // RTLD_NEXT skips this definition and finds the library's; the lookup happens once.
    static const Throw original = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
    callCount = backtrace(calls, mostCalls);
    original(thrown, type, destroy);
    // Not reached, as the original does not return; nor may this function.
    std::abort();
}

std::string takeTrace() {
    std::string trace;
    for (int i = 1; i < callCount; ++i) {  // 0 is the throw itself
        Dl_info place;
        if (!dladdr(calls[i], &place) || !place.dli_sname) continue;
        std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(place.dli_sname, nullptr, nullptr, nullptr),
                                                    std::free);
        trace += std::string(name ? name.get() : place.dli_sname) + "\n";
    }
    callCount = 0;
    return trace;
}
