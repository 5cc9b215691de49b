#pragma once

#include <optional>

#include "setup/channels/channel_limits.h"
#include "setup/channels/signal_choices.h"

// A new version of a CAN database may give the texts of a signal other numbers. Limits that were chosen by a
// text then mean another one. So the references of their readers tell by which text that was, until the user
// has chosen anew.

/// A limit that is compared with a channel, and the texts that its number had and has.
struct ExchangedText {
    quor::String channel; ///< as the user calls it
    double limit = 0;
    quor::String former;
    quor::String now; ///< empty for none
};

using ComparisonVisitor = std::function<void(const ChannelLimits&)>;
/// The numbers with which a channel, a group or a rule of LEDs, a gauge or a page compares channels.
void forEachComparison(const SetupItemAdaptor& item, const ComparisonVisitor& visit);
/// Those of a whole setup, by its item with the channels.
void forEachComparisonOfSetup(const SetupItemAdaptor& contents, const ComparisonVisitor& visit);

/// Whether the numbers of a received channel are needed for more than comparisons.
bool isReadOtherwise(const SetupItem& channel);
/// Received channels, and what their numbers meant.
using FormerNumbers = std::vector<std::pair<quor::RCPtr<SetupItem>, ReceivedNumbers>>;
/// Labels all limits that are compared with numbers of these channels. Belongs to the caller's step.
void labelExchangedTexts(Setup& setup, const FormerNumbers& channels);
/// The same for a copy in a bare store, which may meet a channel of this name with other texts.
void labelCopiedTexts(const quor::RCPtr<SetupItem>& original, const SetupItemAdaptor& copy);
bool hasExchangedText(const SetupItemAdaptor& reference);
/// Nothing without a label, and when the limit is another one or has its text again.
std::optional<ExchangedText> findExchangedText(const ChannelLimits& comparison);
/// Also for a reference without a label.
void forgetExchangedText(SetupItemAdaptor reference);
