#pragma once

#include <functional>
#include <span>
#include <vector>

#include "framework/base/rc_object.h"
#include "setup/sensors/sensor_types.h"

class Channel;
class SetupItem;
struct DisplayTypeInfo;

/// What a channel editor is for.
enum class ChannelEditorMode { AnyChannel, CanSignal };

/// A kind of conversion that users can choose.
struct ConversionChoice {
    ScalingKind kind;
    uint16_t tid; ///< of its sensor; 0 for filters, of which each display has its own
    const char* helpKey;
    bool isForCanSignals = false;

    /// Whether the display computes it. The sensor library must also have something to choose from.
    bool isAvailableOn(const DisplayTypeInfo& display) const;
};

/// In the order in which users see them.
std::span<const ConversionChoice> conversionChoices();
/// Null for a kind that can't be chosen.
const ConversionChoice* findConversionChoice(ScalingKind kind);

// Each of these is one undo step, all or nothing.

/// Gives the channel a conversion of the kind, with the values that the kind starts from. The settings that
/// the channel had with that kind come back.
void convertChannel(Channel& channel, ScalingKind kind);
/// Lets the channel use the conversion of another one. One from the library is copied.
void shareConversion(Channel& channel, const Channel& owner);
/// Takes the sensor on the clipboard. Throws a quor::Exception for the user when it can't.
void pasteConversion(Channel& channel, bool mayChangeKind);

/// Whether the channel has the scalar that all have which nobody has scaled. It gets its own by its first
/// edit.
bool hasCommonScalar(const SetupItem& channel);
/// The other channels that the sensor of a channel's item computes.
std::vector<quor::RCPtr<SetupItem>> channelsSharingSensor(const SetupItem& channel);
/// Those that hold the times of an on-change channel: its item, its sensor, and that of its companion.
std::vector<quor::RCPtr<SetupItem>> onChangeTimeHolders(SetupItem& channel);
