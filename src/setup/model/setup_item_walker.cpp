/*
 * Walks the tree below an item depth-first and calls a function for the items that pass the TID
 * and value filters.
 */
#include "setup/model/setup_item_walker.h"

#include "setup/model/setup_group.h"

using quor::RCPtr;

void SetupItemWalker::walk(const RCPtr<SetupItem>& item,
                           const std::function<void(const RCPtr<SetupItem>&)>& visit) const {
    const bool passes =
        item->isValid() && (tid == 0 || item->getTid() == tid) && (vid == 0 || item->hasValue(vid));
    if (passes) visit(item);
    // An item that fails the filters still has its children walked. A maxDepth of 1 reaches the
    // direct children.
    if (maxDepth == 0) return;
    SetupItemWalker below = *this;
    --below.maxDepth;
    for (const uint16_t type : item->getTypeList())
        for (const RCPtr<SetupItem>& child : item->getGroup(type)->items()) below.walk(child, visit);
}
