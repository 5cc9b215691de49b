/*
 * Turns a list of channels into signals of CAN messages, in two stages. Planning checks the
 * request, picks the type, packs the signals into the first free bytes of one or more frames and
 * chooses identifiers, all without writing. The import makes the same plan, throws if it is
 * refused, and then carries it out as one step. The plan holds byte positions but no channels, so
 * both stages must go through the channels in the same order.
 */
#include "can/transmit/can_transmit_import.h"

#include <algorithm>
#include <set>

#include "can/receive/can_port_setup.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/can_port_items.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"

using quor::CanBitField;
using quor::CanEndian;
using quor::CanId;
using quor::RCPtr;
using quor::String;

namespace {

/// The reason why an import is refused, not yet translated. Null if it is possible.
using ImportRefusal = const char*;

// Returns the first reason that applies. The port is checked before it is converted to `int` for
// the protection test.
ImportRefusal refusalOfRequest(const Setup& setup, const CanTransmitImport& import) {
    const DisplayTypeInfo& display = setup.getDisplayType();
    const CanTransmitMsg& target = import.target;
    // Refuses null items, items that are no longer valid and items of another setup.
    const auto isOfSetup = [&](const RCPtr<SetupItem>& item) {
        return item && item->isValid() && &item->getSetup() == &setup;
    };
    if (setup.getSetupKind() == Setup::Kind::Locked) return "The setup is read-only.";
    // A port past the numbered ones is accepted if the display has a name for it. With `nCAN` at
    // 2, ports 0 and 1 pass at once, and port 2 needs a name.
    if (import.port >= display.nCAN && !display.hasCanPortName(import.port)) return "Invalid CAN port.";
    if (isCanPortProtected(setup, int(import.port))) return "The CAN port is protected.";
    if (target.item() && (!isOfSetup(target.item()) || target.port() != import.port))
        return "The CAN frame does not belong to this setup and port.";
    if (target.isReadOnly()) return "The CAN frame is read-only.";
    // Only an import into new messages needs this; an existing target skips the test.
    if (!target && !supportsCanTransmit(display)) return "CAN transmit is not supported by this display.";
    if (import.options.isCanFd && !display.hasCANFD) return "CAN FD is not supported by this display.";
    if (import.options.byteOrder > CanEndian::Big) return "Invalid CAN byte order.";
    if (!std::ranges::all_of(import.channels, isOfSetup)) return "Invalid source channel.";
    return nullptr;
}

/// Returns the type in this byte order. Empty if it isn't a type for numbers.
std::optional<CanTransmitType> typeInByteOrder(CanTransmitType type, CanEndian order) {
    // Looks for the type that differs at most in byte order. `UInt16LE` with big endian gives the
    // big-endian type of the same length and data type.
    const CanTransmitTypeInfo& wanted = canTransmitTypeInfo(type);
    if (wanted.content != CanTransmitTypeInfo::Content::Number) return {};
    for (const CanTransmitType each : numericCanTransmitTypes()) {
        const CanTransmitTypeInfo& info = canTransmitTypeInfo(each);
        if (info.byteLength == wanted.byteLength && info.dataType == wanted.dataType &&
            info.content == wanted.content && info.byteOrder == order)
            return each;
    }
    return type; // a type of a single byte
}

/// Finds free bytes in frames for new signals.
class FramePacker {
  public:
    // The size of `used` is the frame's capacity and stays the same for the packer's life;
    // `capacity()` relies on that.
    explicit FramePacker(int capacity) : used(size_t(capacity)) {}

    std::vector<CanTransmitImportFrame> frames;

    void beginFrame() {
        frames.emplace_back();
        // Forgets which bytes the previous frame uses, so `place` can't go back to fill a gap
        // there.
        used.assign(used.size(), false);
    }

    ImportRefusal beginWith(const CanTransmitMsg& message) {
        frames.push_back({.id = message.canId(), .payloadLength = message.dlc()});
        if (message.dlc() > capacity()) return "The existing payload exceeds the CAN frame capacity.";
        for (const CanTransmitSignal& signal : message.signals()) {
            const CanBitField bits = signal.bits();
            if (bits.length == 0) return "An existing signal has an unknown size.";
            if (!bits.fitsIn(capacity())) return "An existing signal exceeds the CAN frame capacity.";
            // A byte counts as used as soon as one bit of it is taken, since new signals occupy
            // whole bytes.
            for (int byte = 0; byte < capacity(); ++byte)
                if (bits.bitsInByte(byte) != 0) used[byte] = true;
        }
        return nullptr;
    }

    /// Places a signal in the last frame. Returns false if there is no room or no frame.
    bool place(int byteLength) {
        // Takes the first gap that is long enough. If bytes 0, 1 and 3 of 8 are used, a signal of
        // 2 bytes skips the single free byte 2 and goes to byte 4.
        const auto free = std::search_n(used.begin(), used.end(), byteLength, false);
        if (frames.empty() || free == used.end()) return false;
        std::fill_n(free, byteLength, true);
        CanTransmitImportFrame& frame = frames.back();
        frame.bytePositions.push_back(uint16_t(free - used.begin()));
        // Searching from the back gives the position after the last used byte, which is 6 in that
        // example.
        const auto usedLength = int(used.rend() - std::find(used.rbegin(), used.rend(), true));
        const int least = capacity() == CanBitField::fdBytes ? CanBitField::classicBytes : 0;
        // The length never shrinks below that of an existing message, and a frame with CAN FD
        // capacity gets at least 8 bytes. Since CAN FD has no length of 10, 10 used bytes give a
        // payload of 12.
        frame.payloadLength = roundUpToCanFdLength(std::max({int(frame.payloadLength), usedLength, least}));
        return true;
    }

    ImportRefusal assignIds(const Setup& setup, uint32_t port, CanId first) {
        if (!first.isValid()) return "Invalid starting CAN ID.";
        const std::set<CanId> taken = knownCanIds(setup, port);
        const uint32_t last = first.isExtended() ? CanId::extendedMask : CanId::standardMask;
        auto frame = frames.begin();
        // Counts upwards and moves to the next frame only when an identifier is free, so no two
        // frames share one. Starting at 0x100 with 0x101 taken, three frames get 0x100, 0x102 and
        // 0x103. The search doesn't wrap around at the end of the format.
        for (uint32_t number = first.number(); frame != frames.end(); ++number) {
            if (number > last) return "Not enough unused CAN IDs remain in the selected ID format.";
            const CanId id = first.isExtended() ? CanId::extended(number) : CanId::standard(number);
            if (!taken.contains(id) && !isReservedCanId(setup.getDisplayType(), id)) (frame++)->id = id;
        }
        return nullptr;
    }

  private:
    int capacity() const { return int(used.size()); }

    std::vector<bool> used; // for each byte of the last frame, whether a signal uses it
};

CanTransmitImportPlan refusedImport(ImportRefusal refusal) {
    return {.refusal = quor::translate(refusal)};
}

void addImportedSignal(const CanTransmitMsg& message, CanTransmitType type, CanEndian order, uint16_t byte,
                       const RCPtr<SetupItem>& channel) {
    const CanTransmitSignal signal = message.addSignal(-1, type);
    if (signal.isDbcSignal()) {
        signal.setDbcDataType(signal.typeInfo().dataType);
        signal.setBitLength(8 * signal.typeInfo().byteLength);
        signal.setByteOrder(order);
        // A big-endian signal starts at the highest bit of its first byte, a little-endian one at
        // the lowest. For byte 2 that is bit 23 or bit 16.
        signal.setStartBit(8 * byte + (order == CanEndian::Big ? 7 : 0));
    } else {
        // The byte order isn't set here, because the type was already chosen for it by
        // `typeInByteOrder`.
        signal.setBytePosition(byte);
    }
    signal.setSourceChannel(channel);
}

} // namespace

CanTransmitType usualCanTransmitType(const DisplayTypeInfo& display, uint32_t port) {
    return display.hasCanPortName(port) ? CanTransmitType::FloatLE : CanTransmitType::UInt16LE;
}

CanTransmitImportPlan planCanTransmitChannelImport(const Setup& setup, const CanTransmitImport& import) {
    if (const ImportRefusal refusal = refusalOfRequest(setup, import)) return refusedImport(refusal);
    const CanTransmitImportOptions& options = import.options;
    const std::optional<CanTransmitType> type = typeInByteOrder(
        options.type.value_or(usualCanTransmitType(setup.getDisplayType(), import.port)), options.byteOrder);
    if (!type) return refusedImport("Unsupported channel import data type.");

    FramePacker packer(options.isCanFd ? CanBitField::fdBytes : import.target.capacity());
    if (import.target)
        if (const ImportRefusal refusal = packer.beginWith(import.target)) return refusedImport(refusal);
    const int byteLength = canTransmitTypeInfo(*type).byteLength;
    for (size_t count = 0; count < import.channels.size(); ++count) {
        // The first call fails because there is no frame yet, which opens the first one. With 8
        // bytes per frame and 2 bytes per signal, ten channels give frames of 4, 4 and 2 signals.
        if (packer.place(byteLength)) continue;
        if (import.target) return refusedImport("The selected channels do not fit in this CAN frame.");
        packer.beginFrame();
        packer.place(byteLength);
    }
    // An existing target keeps its identifier. Without channels there are no frames, so the
    // starting identifier isn't checked.
    if (!import.target && !import.channels.empty())
        if (const ImportRefusal refusal = packer.assignIds(setup, import.port, options.startingId))
            return refusedImport(refusal);
    return {.type = *type, .frames = std::move(packer.frames)};
}

std::vector<CanTransmitMsg> importCanTransmitChannels(Setup& setup, const CanTransmitImport& import) {
    const CanTransmitImportPlan plan = planCanTransmitChannelImport(setup, import);
    if (!plan.refusal.empty()) throw quor::Exception(plan.refusal);
    // Returns before `runAsStep`, so an empty import leaves no undo step.
    if (import.channels.empty()) return {};

    // The search for a free name continues after the number of the previous message.
    auto addMessage = [&, number = 0](CanId id) mutable {
        String name;
        do name = String("CAN Tx-%0").arg(++number);
        while (isNameTaken(setup, TID_OUTPUT, name));
        const CanTransmitMsg message = CanTransmitMsg::create(setup, import.port, name, id);
        // The format is set while the message has no signals yet.
        message.setFormat(preferredCanTransmitFormat(setup.getDisplayType()));
        return message;
    };
    return runAsStep(setup, quor::translate("Import CAN transmit channels"), [&] {
        std::vector<CanTransmitMsg> messages;
        auto channel = import.channels.begin();
        for (const CanTransmitImportFrame& frame : plan.frames) {
            const CanTransmitMsg& message =
                messages.emplace_back(import.target ? import.target : addMessage(frame.id));
            // CAN FD can be switched on here but never off, so a target that has it keeps it. It
            // comes before the length, because more than 8 bytes need CAN FD.
            message.setCanFd(import.options.isCanFd || message.isCanFd());
            message.setDlc(frame.payloadLength);
            // `channel` runs on across the frames. It can't pass the end, because the plan has
            // exactly one byte position for each channel.
            for (const uint16_t byte : frame.bytePositions)
                addImportedSignal(message, plan.type, import.options.byteOrder, byte, *channel++);
        }
        return messages;
    });
}
