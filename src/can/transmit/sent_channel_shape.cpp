/*
 * Chooses the length, data type and scaling with which a channel goes into a sent signal. `of`
 * first tries to repeat the layout of a received signal, then gives logic channels a byte, and
 * leaves the rest at the default float. `writeTo` stores the result: a DBC signal takes the exact
 * bit length, a byte-aligned one the type that `byteAlignedType` finds.
 */
#include "can/transmit/sent_channel_shape.h"

#include "can/receive/can_setup_signal.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"

using quor::RCPtr;

namespace {

/// Nothing for one that no signal feeds directly, or that isn't proportional to what comes.
std::optional<SentChannelShape> shapeOfReceived(const RCPtr<SetupItem>& channel) {
    const CanSetupSignal received(channel);
    const RCPtr<SetupItem> source =
        received ? InputModifierChain(received.channelItem(), RID_INPUT).source() : nullptr;
    const CanSignalScaling scaling = received.scaling();
    if (source != received.sourceItem() || !received.hasLayout() || received.place().bitLength() == 0 ||
        scaling.isReciprocal() || scaling.multiplier() == 0)
        return std::nullopt;
    CanDataType type = received.place().dbcDataType();
    // Without a stored data type, the scaling tells the sign. Floats keep the type of their place.
    if (!source->hasValue(VID_CAN_DBC_DATA_TYPE) && !received.place().isFloat())
        type = scaling.isSigned() ? CanDataType::Signed : CanDataType::Unsigned;
    const SetupChannel* const shown = channelOfItem(channel);
    const auto units = shown
                           ? findUnitsConversion(channel->getSetup(), scaling.units(), shown->displayUnits())
                           : std::nullopt;
    CanScaling sent{scaling.multiplier(), scaling.offset()};
    // A factor is a difference, so it only takes the slope of the conversion, while the offset
    // takes all of it. From °C to °F, factor 0.5 and offset 10 become 0.9 and 50.
    if (units && !units->isIdentity())
        sent = {convertLimit(sent.factor, {units->m}), convertLimit(sent.offset, *units)};
    return SentChannelShape{received.place().bitLength(), type, sent};
}

CanTransmitType byteAlignedType(const SentChannelShape& shape, quor::CanEndian order) {
    for (const CanTransmitType type : numericCanTransmitTypes()) {
        const CanTransmitTypeInfo& info = canTransmitTypeInfo(type);
        // A signal of 12 bits needs a type of 2 bytes, one of 20 bits a type of 4. Single bytes
        // have no byte order to compare.
        if (info.content == CanTransmitTypeInfo::Content::Number && info.byteLength == shape.typeLength() &&
            info.dataType == shape.dataType && (info.byteLength == 1 || info.byteOrder == order))
            return type;
    }
    return CanTransmitType::UInt8;
}

} // namespace

SentChannelShape SentChannelShape::of(const RCPtr<SetupItem>& channel) {
    if (const auto received = shapeOfReceived(channel)) return *received;
    const bool isLogic = (computeChannelFlags(*channel) & ChannelFlag::Alarm) != 0;
    return isLogic ? SentChannelShape{8, CanDataType::Unsigned} : SentChannelShape();
}

void SentChannelShape::writeTo(const CanTransmitSignal& signal, quor::CanEndian order) const {
    if (!signal.isDbcSignal()) {
        signal.setType(byteAlignedType(*this, order));
    } else {
        // The signal is to send a channel, so a type that isn't fed by one has to give way.
        signal.setType(signal.typeInfo().isFedByChannel() ? signal.type() : CanTransmitType::UInt8);
        signal.setDbcDataType(dataType);
        signal.setBitLength(bitLength);
        signal.setByteOrder(order);
    }
    signal.setScaling(scaling);
}
