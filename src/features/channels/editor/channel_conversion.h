#pragma once

#include <functional>
#include <span>
#include <vector>

#include "framework/base/rc_object.h"
#include "setup/sensors/sensor_types.h"

class Channel;
class SetupItem;
struct DisplayTypeInfo;

/// The purpose of a channel editor.
enum class ChannelEditorMode { AnyChannel, CanSignal };

/// A kind of conversion that users can choose.
struct ConversionChoice {
    ScalingKind kind;
    uint16_t tid; ///< the sensor's type; 0 for filters
    const char* helpKey;
    bool isForCanSignals = false;

    /// True if the display supports the conversion.
    bool isAvailableOn(const DisplayTypeInfo& display) const;
};

/// Returns the kinds of conversion in the order in which users see them.
std::span<const ConversionChoice> conversionChoices();
/// Returns null for a kind that users can't choose.
const ConversionChoice* findConversionChoice(ScalingKind kind);

// Each of these functions is one undo step. If it fails, nothing is changed.

/// Gives the channel a conversion of this kind, with its starting values. If the channel had this kind
/// before, its former settings are restored.
void convertChannel(Channel& channel, ScalingKind kind);
/// Lets the channel share the owner's conversion. A conversion from the sensor library is copied.
void shareConversion(Channel& channel, const Channel& owner);
/// Pastes the sensor from the clipboard, or throws a quor::Exception with a text for the user.
void pasteConversion(Channel& channel, bool mayChangeKind);

/// True if the channel uses the common scalar, whose factor is 1.
bool hasCommonScalar(const SetupItem& channel);
/// Returns the other channels that use the same sensor.
std::vector<quor::RCPtr<SetupItem>> channelsSharingSensor(const SetupItem& channel);
/// Returns the items that store the times of an on-change channel.
std::vector<quor::RCPtr<SetupItem>> onChangeTimeHolders(SetupItem& channel);
