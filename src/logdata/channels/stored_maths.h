#pragma once

class SetupItemAdaptor;

namespace qtr {

class LogChannelInfo;
struct MathOperatorList;

/// Describes the maths channel that computes a stored formula. Throws MathVMException, and changes nothing,
/// when the entries are no formula.
void applyTo(const MathOperatorList& formula, LogChannelInfo& info);
/// The same for the item of a log's maths channel.
void configureMathsChannel(const SetupItemAdaptor& item, LogChannelInfo& info);

} // namespace qtr
