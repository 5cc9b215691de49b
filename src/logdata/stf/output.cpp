/*
 * Links an output to the channel that feeds it, undoing the old link in both infos first.
 */
#include "logdata/stf/output.h"

namespace qtr::stf {

void Output::setUpstream(quor::RCPtr<Channel> channel) {
    if (feeding) std::erase(feeding->info->derived, info);
    info->detachSource();
    feeding = std::move(channel);
    if (!feeding) return;
    info->attachSource(feeding->info);
    feeding->info->derived.push_back(info);
}

} // namespace qtr::stf
