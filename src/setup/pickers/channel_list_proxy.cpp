/*
 * Presents the channels of a list as a table whose first column is fixed, while the columns after
 * it can be exchanged.
 */
#include "setup/pickers/channel_list_proxy.h"

#include <algorithm>
#include <iterator>

ChannelListProxy::ChannelListProxy(const quor::String& title) {
    Column& name = traits().columns.emplace_back();
    name.text = title;
    name.textGetter = [](const UnifiedChannel* channel) { return channel->name(); };
}

void ChannelListProxy::setFurtherColumns(std::vector<Column> further) {
    auto& columns = traits().columns;
    // Keeps only the column of names, which the constructor has put first.
    columns.resize(1);
    std::ranges::move(further, std::back_inserter(columns));
    notifyChanged();
}

// Column functions such as the name getter use the channel without a check, so a row without one
// must count as invalid.
bool ChannelListProxy::isValid(const quor::ModelIndex& index) const {
    return sourceModel() && sourceModel()->getChannel(index.row());
}
