/*
 * Keeps pointers to the enabled drawables, each of which stores its own index, so that removal
 * needs no search.
 */
#include "engine/drawing/drawing.h"

#include "engine/drawing/drawable.h"

void Drawing::add(Drawable& drawable) {
    drawable.place = all.size();
    all.push_back(&drawable);
}

void Drawing::remove(Drawable& drawable) {
    // The last drawable fills the gap and learns its new index first, so the order of the list is
    // not kept.
    all.back()->place = drawable.place;
    all[drawable.place] = all.back();
    all.pop_back();
}
