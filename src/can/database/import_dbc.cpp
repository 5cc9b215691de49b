/*
 * Brings the ticked signals of a loaded DBC database into one CAN port of a setup.
 * `importDefinitions` runs the protection and cycle time checks before it changes the port, then
 * lists the signals, looks up their sources, drops the unwanted ones and imports the rest message
 * by message. The static refusal methods decide what a display can receive; `ImportDbcDialog`
 * shows the same reasons that `isWanted` applies here. The two modes differ in how conflicts are
 * settled and in which old sources are removed.
 */
#include "can/database/import_dbc.h"

#include "can/database/import_dbc_model.h"
#include "can/receive/can_setup_signal.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/can_receive.h"
#include "setup/channels/channel_names.h"
#include "setup/model/setup.h"

using quor::String;
using quor::translate;

namespace {

/// Returns why a display would read a multiplexed signal from the wrong frames; empty if it wouldn't.
String refusalOfMultiplexing(const sdb::Signal& signal) {
    constexpr int lastFoundBit = 255;
    const sdb::SignalProperties& told = signal.properties;
    const sdb::Signal* const known = signal.message.multiplexor;
    if (!told.isMultiplexed) return {};
    // A signal that names "M2" is refused if its message knows "M1" or no multiplexor at all.
    // Below this check, `known` can therefore only be null if the signal names no multiplexor.
    if (!told.multiplexor.empty() && (!known || known->properties.name != told.multiplexor))
        return translate("This signal needs a second multiplexor. The display reads only one per message.");
    if (told.hasMoreMultiplexValues)
        return translate("This signal has several multiplexor values. The display supports only one.");
    // Bit 255 still passes, bit 256 is refused.
    if (known && known->layout().startBit > lastFoundBit)
        return translate("The multiplexor is after bit %0: the display can't find it.").arg(lastFoundBit);
    return {};
}

String channelNameOf(const sdb::Signal& signal) {
    return withPlainEnding(String(signal.properties.name));
}

} // namespace

ImportDbc::ImportDbc(const ImportDbcModel& model, uint32_t port, ImportDbcMode mode, const UserTask& task,
                     DuplicateResolver resolver)
    : ImportCan(port, task, std::move(resolver)), model(model), mode(mode) {
    // Import mode keeps the choices that `ImportCan` starts with.
    if (mode == ImportDbcMode::Import) return;
    choiceForPort = ItemConflictChoice::Replace;
    choiceForOthers = ItemConflictChoice::Rename;
}

String ImportDbc::refusalOf(const sdb::Signal& signal, const DisplayTypeInfo& display) {
    if (signal.properties.length == 0 || signal.properties.length > 64)
        return translate("This signal doesn't have 1 to 64 bits.");
    // The frame comes first: a signal that is both outside the frame and wrongly multiplexed gets
    // only the frame's reason.
    const String reason = refusalOfFrame(signal, display);
    return reason.empty() ? refusalOfMultiplexing(signal) : reason;
}

String ImportDbc::refusalOfFrame(const sdb::Signal& signal, const DisplayTypeInfo& display) {
    using quor::CanBitField;
    // CAN FD is a property of the message, so even a signal in the first byte of such a message is
    // refused.
    if (signal.message.isCanFd() && !display.hasCANFD)
        return translate("This signal needs CAN FD, which this display doesn't have.");
    const int frameBytes = signal.message.isCanFd() ? CanBitField::fdBytes : CanBitField::classicBytes;
    if (signal.properties.bitField().fitsIn(frameBytes)) return {};
    return translate("This signal lies beyond the %0 bytes of a frame.").arg(frameBytes);
}

bool ImportDbc::isProtected() const {
    return model.isProtected();
}

bool ImportDbc::isWanted(const sdb::Signal& signal) const {
    // The refusal is tested again, since a model can hold ticked signals without `refuseSignals`
    // having been called on it.
    return signal.selected && refusalOf(signal, setup.getDisplayType()).empty();
}

void ImportDbc::importDefinitions() {
    if (isCanPortProtected(setup, int(port)))
        throw quor::Exception(
            translate("Protected model IPC signals can only be replaced by importing a JWX Model package."));
    // Must stay before `setPortMode`, so that a wrong cycle time leaves the port's mode as it was.
    checkRates();
    setPortMode(setup, port, CanPortMode::Receive);
    std::vector<ImportedSignal> signals;
    for (const sdb::Network& network : model.database().networks)
        for (const sdb::Message& message : network.messages)
            for (const sdb::Signal& signal : message.signals)
                signals.push_back(
                    {&signal, message.canId(), channelNameOf(signal), identityOf(signal, isProtected())});
    // Both searches get every signal of the file, even the unticked and refused ones, so they must
    // run before `erase_if`. `removeOthers` gets only the wanted ones and must run after it.
    findSources(signals);
    std::vector<Item> misleading;
    if (mode == ImportDbcMode::Import) misleading = findMisleadingSources(signals, setup, port);
    std::erase_if(signals, [this](const ImportedSignal& each) { return !isWanted(*each.signal); });
    if (mode == ImportDbcMode::Replace) removeOthers(signals);

    const std::vector<const sdb::Message*> messages = model.database().selectedMessages();
    // Both lists must be in the database's order, because `next` only moves forward: a signal
    // whose message never turns up in `messages` would hold back all signals behind it.
    auto next = signals.begin();
    for (size_t done = 0; done < messages.size();) {
        for (; next != signals.end() && &next->signal->message == messages[done]; ++next) importSignal(*next);
        reportProgress(++done, messages.size());
    }
    // Other signals of the port stay, unless they would read the bits of the new ones.
    if (choiceForPort == ItemConflictChoice::Replace) removeSources(misleading);
}

/// Checks the cycle times of all selected messages, and throws one exception with all mistakes.
void ImportDbc::checkRates() {
    String reports;
    for (const sdb::Message* const message : model.database().selectedMessages()) {
        try {
            const uint32_t rate = message->cycleTimeMs();
            const CanSourceIndex::Sources sources = portIndex->find(message->canId().bits());
            // A message for which the port has no source yet passes this check. Otherwise the
            // first source found stands for all of them.
            if (!sources.empty()) CanSetupSignal(sources.front()).with(*portIndex).timing().checkRate(rate);
        } catch (const quor::Exception& refusal) {
            reports += (reports.empty() ? "" : "\n\n") + refusal.message();
        }
    }
    if (!reports.empty()) throw quor::Exception(reports);
}
