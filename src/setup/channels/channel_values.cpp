#include "setup/channels/channel_values.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"

EditorRange getEditorRange(const SetupItem& channel) {
    const EditorRange standard;
    const double lowest = channel.getValueOr<double>(VID_MIN, standard.low);
    const double highest = channel.getValueOr<double>(VID_MAX, standard.high);
    const auto [low, high] = std::minmax({channel.getValueOr<double>(VID_EDITOR_MIN, lowest),
                                          channel.getValueOr<double>(VID_EDITOR_MAX, highest)});
    return {low, high};
}

void setEditorRange(SetupItem& channel, const EditorRange& range) {
    const SetupUndoScope scope(
        channel, quor::translate("Change editor range on channel '%0'").arg(channel.getString(VID_NAME)));
    channel.changeValueT<double>(VID_EDITOR_MIN, range.low);
    channel.changeValueT<double>(VID_EDITOR_MAX, range.high);
}
