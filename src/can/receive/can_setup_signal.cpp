/*
 * Creates, edits and removes received CAN signals. A signal is a pair of items: a source with the
 * identifier and the layout, and a channel whose input refers to that source. Sources with the
 * same message key make up a message, so a change to one signal's identifier, kind of frame or
 * existence can also concern the rate and the multiplexor links it shares with its siblings.
 * Setters therefore write the source first and then bring the links up to date, all in one undo
 * scope. If an index of the port's sources is attached, it has to learn a new identifier before
 * siblings are looked up.
 */
#include "can/receive/can_setup_signal.h"

#include <algorithm>

#include "can/receive/can_port_setup.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/can_port_items.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/can_identifiers.h"

using quor::CanId;
using quor::String;
using quor::translate;

// ---- Making and removing

CanSetupSignal::CanSetupSignal(const Channel& member) : CanSignalItems(member.item()) {}

// Only the address is kept, so the index must live as long as the returned signal uses it.
CanSetupSignal CanSetupSignal::with(CanSourceIndex& portIndex) const {
    CanSetupSignal indexed = *this;
    indexed.index = &portIndex;
    return indexed;
}

CanSetupSignal CanSetupSignal::addItems(Setup& setup, uint32_t port, const String& name,
                                        const String& sourceName) {
    // Ports count from 0, so the distance between the first and the last kind of CAN source is the
    // greatest port number.
    constexpr auto lastPort = uint32_t(ChannelKind::CanSource8) - uint32_t(ChannelKind::CanSource1);
    if (port > lastPort) throw quor::InternalException("Unhandled port index");
    CanSetupSignal signal;
    signal.source = addCanSource(setup, sourceName, port);
    writeCanId(*signal.source, canOutputId, CanId::standard(0x400));
    // A new signal starts in a classic frame, at bit 8 and with a length of 16 bits, until a
    // layout is copied or set.
    signal.place().write(false, 8, 16);
    signal.source->insertValueT<bool>(VID_BOOL, false);
    signal.source->insertValueT<CanDataType>(VID_CAN_DBC_DATA_TYPE, CanDataType::Unsigned);
    signal.channel = addChannel(setup, ChannelKind::Scalar, name);
    // Joins the two items to one signal. The source has to exist before the channel can refer to
    // it.
    signal.channel->setReference(RID_INPUT, signal.source);
    return signal;
}

// Names count ports from 1, so port 0 gives the prefix "CAN1.".
CanSetupSignal CanSetupSignal::createOnPort(Setup& setup, const CanSetupSignal& like, uint32_t port) {
    return create(setup, like, port, {.prefix = String("CAN%0.").arg(port + 1)});
}

CanSetupSignal CanSetupSignal::create(Setup& setup, const CanSetupSignal& like, uint32_t port,
                                      const NamePattern& names) {
    // Refuses before the step begins, so nothing needs to be undone.
    if (isCanPortProtected(setup, int(port)))
        throw quor::Exception("Cannot add signals to a protected model IPC port.");
    return runAsStep(setup, translate("Create CAN signal"), [&] {
        const String name = makeUniqueName(setup, TID_OUTPUT, names);
        const String sourceName = makeUniqueName(setup, TID_SOURCE, {name + " (", ")", name});
        CanSetupSignal signal = addItems(setup, port, name, sourceName);
        if (!channelOfItem(signal.channel))
            throw quor::InternalException(translate("Unexpected failure to create channel"));
        if (!signal.unifiedChannel())
            throw quor::InternalException(translate("Unexpected failure to create channel (2)"));
        // `hidesLayout` is also true for an invalid `like`, so creation without a model doesn't
        // copy anything.
        if (!like.hidesLayout()) {
            signal.takeLayoutOf(like);
        } else if (const CanSetupSignal sibling = signal.firstSibling()) {
            // The signal keeps its starting identifier here. If other signals use that identifier,
            // it takes over their kind of frame. Setting the unchanged identifier again makes
            // `setCanId` adopt their rate and update the multiplexor links.
            signal.setCanFd(sibling.isCanFd());
            signal.setCanId(signal.canId());
        }
        return signal;
    });
}

// Copies the identifier, the kind of frame, the place and the data type, but neither name nor
// comment. `create` calls this inside its step, which takes in the changes of all these setters.
void CanSetupSignal::takeLayoutOf(const CanSetupSignal& like) const {
    setCanId(like.canId());
    setCanFd(like.isCanFd());
    const CanSignalPlace own = place(), other = like.place();
    own.setByteOrder(other.byteOrder());
    own.setBitLength(other.bitLength());
    own.setBitOffset(other.bitOffset());
    own.setDbcDataType(other.dbcDataType());
}

CanSetupSignal CanSetupSignal::createNamed(Setup& setup, uint32_t port, const String& name) {
    CanSourceIndex index(setup, port);
    return createNamed(index, name);
}

// The channel gets `name` as it is, so the caller must pass one that is free. Only the source's
// name is made unique.
CanSetupSignal CanSetupSignal::createNamed(CanSourceIndex& index, const String& name) {
    Setup& setup = index.getSetup();
    return runAsStep(setup, translate("Create CAN signal"), [&] {
        // The channel's name may be taken by another source, as sources keep their names when channels are
        // renamed.
        const String sourceName = makeUniqueName(setup, TID_SOURCE, {name + " (", ")", name});
        CanSetupSignal signal = addItems(setup, index.port(), name, sourceName).with(index);
        // The identifier doesn't change, but the call is needed for its other effects: it enters
        // the source in the index, and adopts the rate of the message's other signals.
        signal.setCanId(signal.canId());
        return signal;
    });
}

void CanSetupSignal::erase() const {
    if (!channel || !channel->isValid()) return;
    const SetupUndoScope scope(*channel, stepName("Remove channel %0"));
    // Collected before the removal, as the key comes from the signal that is about to go. Other
    // signals link only to a multiplexor, so for an ordinary signal the list stays empty and no
    // relinking follows.
    std::vector<Item> message =
        multiplexing().isMultiplexor() ? sourcesOf(messageKey()) : std::vector<Item>();
    if (UnifiedChannel* const family = unifiedChannel())
        family->remove();
    else
        removeChannelItem(*channel);
    // The list still has the removed signal's own source, which must not be relinked.
    std::erase_if(message, [](const Item& each) { return !each->isValid(); });
    // If the removed channel was the only multiplexor, the other signals keep their links, as the frames
    // still have the multiplexor.
    if (!message.empty() && CanSignalMultiplexing(CanSignalItems(message.front())).findMultiplexor())
        CanSignalMultiplexing::relink(message);
}

// Skips the signal's own source, which has the same key. Returns an empty signal, which tests as
// false, if the message has no other.
CanSetupSignal CanSetupSignal::firstSibling() const {
    for (const Item& other : sourcesOf(messageKey()))
        if (other != source) return CanSetupSignal(other);
    return {};
}

// ---- Name and protection

void CanSetupSignal::setName(const String& newName) const {
    if (UnifiedChannel* const family = unifiedChannel())
        family->getSetup().part<UnifiedChannelModel>().renameChannel(*family, newName);
}

String CanSetupSignal::comment() const {
    return source ? source->getString(VID_COMMENT) : String();
}

void CanSetupSignal::setComment(const String& text) const {
    // An unchanged text returns early and so makes no undo step.
    if (!*this || text == comment()) return;
    const SetupUndoScope scope(*source, stepName("Set Comment on %0"));
    source->setString(VID_COMMENT, text);
}

// A protected signal shows its name even if it has a comment.
String CanSetupSignal::toolTip() const {
    const String text = comment();
    return text.empty() || isProtected() ? name() : text;
}

bool CanSetupSignal::isPredefined() const {
    return channel && channel->isPredefined();
}

// Marks both items in one step. `isPredefined` reads only the channel's mark.
void CanSetupSignal::setPredefined() const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set Predefined on %0"));
    source->changeValueT<bool>(VID_PREDEFINED, true);
    channel->changeValueT<bool>(VID_PREDEFINED, true);
}

bool CanSetupSignal::isProtected() const {
    return *this && isProtectedModelSource(*source);
}

// An invalid signal counts as hidden, so a result of false also tells the caller that the source
// can be read. For the secret values, their presence is enough; their content isn't looked at.
bool CanSetupSignal::hidesLayout() const {
    constexpr uint16_t secrets[] = {VID_PROTECTED_CANCODE, VID_PROTECTED_EXT_CAN_CODE,
                                    VID_PROTECTED_CAN_DBC_DATA_TYPE, VID_PROTECTED_CAN_DBC_LENGTH};
    return !*this || isProtected() ||
           std::ranges::any_of(secrets, [this](uint16_t vid) { return source->hasValue(vid); });
}

bool CanSetupSignal::hasLayout() const {
    return !hidesLayout() && source->getTid() != TID_DUDAZ_CAN_SOURCE;
}

// For example, 16 bits that run upwards from bit 56 need 72 bits, but a classic frame has 64. A
// field without bits never exceeds the frame.
bool CanSetupSignal::exceedsFrame() const {
    const quor::CanBitField bits = place().bitField();
    return hasLayout() && bits.length > 0 && !bits.fitsIn(place().frameBytes());
}

bool CanSetupSignal::isReservedId() const {
    return *this && !isPredefined() && isReservedCanId(source->getSetup().getDisplayType(), canId());
}

// ---- The frame

void CanSetupSignal::setCanId(CanId id) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set CAN ID on %0"));
    // The key of the message that the signal leaves. It must be read before the new identifier is
    // written, and is needed below to reach the signals left behind.
    const uint32_t formerKey = messageKey();
    if (id != canId()) source->deleteValue(VID_IDENTIFIER); // the name in the DBC file no longer fits
    writeCanId(*source, canOutputId, id);
    // Has to come before `firstSibling`, so that the lookup finds the signals of the new message
    // and not those of the former one.
    if (index) index->update(source);
    // The signal adopts the rate of the message it joins. Alone in its message, it keeps its own.
    if (const CanSetupSignal sibling = firstSibling())
        CanSignalTiming::writeRate(*source, sibling.timing().rate());
    const CanSignalMultiplexing links = multiplexing();
    // A multiplexed signal is linked anew only if its new message has a multiplexor; otherwise its
    // link stays as it is.
    if (links.isMultiplexed() && links.findMultiplexor()) links.refreshLink();
    // The signals that stay under the former key have lost this multiplexor, so their links are
    // worked out again.
    if (links.isMultiplexor()) CanSignalMultiplexing::relink(sourcesOf(formerKey));
    links.updateOthers();
}

void CanSetupSignal::setCanFd(bool isFd) const {
    if (!*this || isFd == isCanFd()) return;
    const SetupUndoScope scope(*source, stepName(isFd ? "Set CAN-FD mode on %0" : "Set CAN mode on %0"));
    const CanSignalPlace bits = place();
    source->insertValueT<uint16_t>(VID_PROTOCOL_TYPE, isFd ? canFdProtocol : classicCanProtocol);
    // A data type that is stored already is kept. If there is none, a float keeps its float type,
    // and anything else becomes unsigned.
    if (!source->hasValue(VID_CAN_DBC_DATA_TYPE))
        source->insertValueT<CanDataType>(VID_CAN_DBC_DATA_TYPE,
                                          bits.isFloat() ? bits.dbcDataType() : CanDataType::Unsigned);
    // Stores the same offset and length again, now for the new kind of frame.
    bits.write(isFd, bits.bitOffset(), bits.bitLength());
    multiplexing().updateOthers();
}

// The scopes of the single signals fall into this one, so one undo reverts the whole message.
// Signals that already have the wanted kind are left alone by `setCanFd`.
void CanSetupSignal::setMessageCanFd(bool isFd) const {
    if (!*this) return;
    const char* const text = isFd ? "Set CAN-FD mode on Message %0" : "Set CAN mode on Message %0";
    const SetupUndoScope scope(*source, translate(text).arg(formatCanIdText(canId())));
    for (const Item& each : sourcesOf(messageKey())) {
        CanSetupSignal member(each);
        // A signal made from a bare item has no index, so it gets the one that this signal uses.
        member.index = index;
        member.setCanFd(isFd);
    }
}
