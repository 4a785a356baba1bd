#include "foundation/scenes/loading_screen_view_holder.h"

static const RegisterComponent<LoadingScreenViewHolder> registered;
