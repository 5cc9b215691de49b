/*
 * Finds items by bookmark; a session without a handle, a negative bookmark and a detached item all
 * give null.
 */
#include "logdata/stf/channel.h"

namespace qtr::stf {

Velmora5::ItemHandle findBookmarked(const Velmora5::Session& session, int32_t bookmark) {
    if (!session.handle() || bookmark < 0) return nullptr;
    const Velmora5::ItemHandle item = VM5_getBookmark(session.handle(), bookmark);
    return item && !VM5_isItemDetached(item) ? item : nullptr;
}

} // namespace qtr::stf
