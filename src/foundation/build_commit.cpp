#include "foundation/build_commit.h"

#include "commit.h"  // written by every build

const char* const buildCommit = BUILD_COMMIT;
