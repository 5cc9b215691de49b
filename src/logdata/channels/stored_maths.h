#pragma once

class SetupItemAdaptor;

namespace qtr {

class LogChannelInfo;
struct MathOperatorList;

/// Makes `info` describe the maths channel that computes a stored formula. Throws MathVMException, and
/// changes nothing, if the formula isn't valid.
void applyTo(const MathOperatorList& formula, LogChannelInfo& info);
/// Calls `applyTo` with the formula in the item of a log's maths channel.
void configureMathsChannel(const SetupItemAdaptor& item, LogChannelInfo& info);

} // namespace qtr
