#include "can/database/import_dbc.h"

#include <algorithm>

#include "can/database/import_dbc_model.h"
#include "can/receive/can_setup_signal.h"
#include "can/receive/received_channels.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/can_receive.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/model/setup.h"

using quor::String;
using quor::translate;

namespace {

ResolveDuplicateResult replaceDuplicates(const ResolveDuplicateOptions& conflict) {
    return {conflict.isReceived ? ItemConflictChoice::Replace : ItemConflictChoice::Rename};
}

String channelNameOf(const sdb::Signal& signal) {
    return withPlainEnding(String(signal.properties.name));
}

void removeSourceWithChannels(const ImportCan::Item& source) {
    if (!source->isValid()) return;
    std::ranges::for_each(channelsReading(source), removeWithCompanions);
    removeChannelItem(*source);
}

} // namespace

ImportDbc::ImportDbc(const ImportDbcModel& model, uint32_t port, ImportDbcMode mode, const UserTask& task,
                     DuplicateResolver resolver)
    : ImportCan(port, task, mode == ImportDbcMode::Replace ? replaceDuplicates : std::move(resolver)),
      model(model),
      mode(mode) {}

String ImportDbc::refusalOf(const sdb::Signal& signal, const DisplayTypeInfo& display) {
    if (signal.message.isCanFd() && !display.hasCANFD)
        return translate("This signal comes by CAN FD, which this display doesn't have.");
    if (signal.properties.length == 0 || signal.properties.length > 64)
        return translate("This signal doesn't have 1 to 64 bits.");
    return refusalOfPlace(signal);
}

String ImportDbc::refusalOfPlace(const sdb::Signal& signal) {
    using quor::CanBitField;
    const int frameBytes = signal.message.isCanFd() ? CanBitField::fdBytes : CanBitField::classicBytes;
    if (signal.properties.bitField().fitsIn(frameBytes)) return {};
    return translate("This signal lies beyond the %0 bytes of a frame.").arg(frameBytes);
}

bool ImportDbc::isProtected() const {
    return model.isProtected();
}

bool ImportDbc::isWanted(const sdb::Signal& signal) const {
    return signal.selected && refusalOf(signal, setup.getDisplayType()).empty();
}

void ImportDbc::importDefinitions() {
    if (isCanPortProtected(setup, int(port)))
        throw quor::Exception(
            translate("Protected model IPC signals can only be replaced by importing a JWX Model package."));
    checkRates();
    setPortMode(setup, port, CanPortMode::Receive);
    const std::vector<Item> former = replaceableSources();
    removeSourcesNotBrought(former);

    const std::vector<const sdb::Message*> messages = model.database().selectedMessages();
    size_t done = 0;
    for (const sdb::Message* const message : messages) {
        for (const sdb::Signal& signal : message->signals)
            if (isWanted(signal)) importSignal(signal, message->canId(), channelNameOf(signal));
        reportProgress(++done, messages.size());
    }
    std::ranges::for_each(former, removeSourceWithChannels);
}

/// The user hears of all that is wrong at once.
void ImportDbc::checkRates() {
    String reports;
    for (const sdb::Message* const message : model.database().selectedMessages()) {
        try {
            const uint32_t rate = message->cycleTimeMs();
            const CanSourceIndex::Sources sources = portIndex->find(message->canId().bits());
            if (!sources.empty()) CanSetupSignal(sources.front()).with(*portIndex).timing().checkRate(rate);
        } catch (const quor::Exception& refusal) {
            reports += (reports.empty() ? "" : "\n\n") + refusal.message();
        }
    }
    if (!reports.empty()) throw quor::Exception(reports);
}

std::vector<ImportCan::Item> ImportDbc::replaceableSources() const {
    std::vector<Item> sources;
    const Item equipment = mode == ImportDbcMode::Replace ? getCanPortItem(setup, port) : nullptr;
    for (uint32_t index = equipment ? equipment->itemCount(TID_SOURCE) : 0; index-- > 0;) {
        const Item source = equipment->itemAt(TID_SOURCE, index);
        if (!source->isPredefined() &&
            std::ranges::none_of(channelsReading(source), &SetupItem::isPredefined))
            sources.push_back(source);
    }
    return sources;
}

/// They go first, so that a signal which was "Name (1)" the last time is that again, and its gauges keep it.
void ImportDbc::removeSourcesNotBrought(const std::vector<Item>& sources) {
    std::unordered_set<String> brought;
    for (const sdb::Message* const message : model.database().selectedMessages())
        for (const sdb::Signal& signal : message->signals)
            if (isWanted(signal)) brought.insert(channelNameOf(signal));
    for (const Item& source : sources)
        if (!brought.contains(source->getString(VID_NAME))) removeSourceWithChannels(source);
}
