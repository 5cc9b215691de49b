/*
 * Lists the gauges on PAGE_ALL_SCREENS whose channel passes channelFilter, and lets the user
 * replace, add and erase those channels. channelOf decides both which gauges become rows and what
 * the column shows. A hidden gauge is treated as a mere monitor entry, so erasing it removes the
 * whole item, while another gauge on the page loses only its channel.
 */
#include "features/panels/monitor_channel_model.h"

#include "framework/base/translate.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/pickers/channel_cell_editor.h"

using quor::RCPtr;
using quor::translate;

namespace {

bool isMonitorEntry(const SetupItem& gauge) {
    return gauge.getValueTP<uint16_t>(VID_GAUGE) == GAUGE_HIDDEN;
}

} // namespace

MonitorChannelModel::MonitorChannelModel() {
    filter = [](const SetupItem& gauge) { return channelOf(gauge) != nullptr; };
    eraseOneName = translate("Remove monitor channel");
    eraseSeveralName = translate("Remove monitor channels");

    // A gauge without a matching channel shows its own name in braces, so one named Oil appears as
    // {Oil}.
    Column& column = addColumn(translate("Channel"), [](const Row& gauge) -> quor::String {
        if (const UnifiedChannel* const channel = channelOf(*gauge)) return channel->name();
        return quor::String("{%0}").arg(gauge->getString(VID_NAME));
    });
    // The setter holds its own pointer to the gauge, as it runs later, when the user has picked a
    // channel.
    column.editorFactory = [](const Row& gauge, const auto& cell) {
        const auto set = [gauge](const Row& channel) { setChannel(*gauge, channel); };
        return createChannelEdit(cell, gauge->getSetup(), gauge->getReference(RID_CHANNEL), set,
                                 {.filter = channelFilter});
    };
}

RCPtr<SetupGroup> MonitorChannelModel::groupOf(const Setup& setup) {
    const RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS);
    return page ? page->getGroup(TID_GAUGE) : nullptr;
}

UnifiedChannel* MonitorChannelModel::channelOf(const SetupItem& gauge) {
    UnifiedChannel* const channel = unifiedChannelOfItem(gauge.getReference(RID_CHANNEL));
    return channel && passesFilter(channelFilter, channel->flags()) ? channel : nullptr;
}

void MonitorChannelModel::setChannel(SetupItem& gauge, const RCPtr<SetupItem>& channel) {
    // Validity is tested first so that isMonitorEntry reads no value from an invalid gauge. A
    // gauge that isn't hidden stays on the page and just gets another reference.
    if (!gauge.isValid() || isMonitorEntry(gauge)) return setMonitorChannel(gauge, channel);
    const SetupUndoScope scope(gauge, translate("Set monitor channel"));
    gauge.setReference(RID_CHANNEL, channel);
}

SetupItems MonitorChannelModel::addChannels(const std::vector<UnifiedChannel*>& channels) const {
    if (!isEditable()) return {};
    const auto name =
        channels.size() == 1 ? translate("Add monitor channel") : translate("Add monitor channels");
    return runAsStep(getGroup()->getSetup(), name, [&] {
        SetupItems gauges;
        // Takes one member per channel, the first that passes the filter. A channel without such a
        // member, or for which no gauge is made, is skipped, so three channels may give two
        // gauges.
        for (UnifiedChannel* const channel : channels) {
            const SetupChannel* const member = channel->firstMatching(channelFilter);
            if (Row gauge = member ? addMonitorChannel(member->item()) : nullptr)
                gauges.push_back(std::move(gauge));
        }
        return gauges;
    });
}

void MonitorChannelModel::eraseItem(SetupItem& gauge) {
    if (isMonitorEntry(gauge))
        gauge.remove();
    else
        gauge.removeReference(RID_CHANNEL);
}
