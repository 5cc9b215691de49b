#pragma once

#include <map>
#include <vector>

#include "framework/base/rc_object.h"
#include "framework/base/string_list.h"
#include "maths/math_parser.h"

class SetupItem;

// A maths channel has its inputs twice. Its children of TID_CHANNEL hold them as the script numbers them. Its
// references are what the display reads: one for each place at which the program takes an input.

/// A script as it would stand in a maths channel.
struct MathScriptCheck {
    struct Input {
        quor::String name;              ///< where the script names the channel; else the user picks it
        quor::RCPtr<SetupItem> channel; ///< null when none is picked, or none has the name
    };

    MathScriptCheck() = default;
    MathScriptCheck(const SetupItem& channel, const quor::String& script);

    bool isOk() const { return errors.empty(); }
    /// In a line, and at length.
    quor::String statusText() const;
    quor::String details() const;

    quor::StringList errors;
    /// Those that the script uses, counted from 0.
    std::map<unsigned, Input> inputs;
    /// The input at each place at which the program takes one.
    std::vector<unsigned> reads;
    std::vector<qtr::MathTokenRecord> names;
    /// What the display will compute, as a script.
    quor::String interpretation;
    /// The script is stored, but had an error then, which has gone since: the display still computes what it
    /// did before, until the script is applied again.
    bool waitsForApply = false;
};

// Each of these is one undo step, all or nothing.

/// Stores a script. One with errors is kept for the user to mend: until then the display computes what it did
/// before, from the same channels.
void applyMathScript(SetupItem& channel, const quor::String& script);
/// Stores the script with another channel, or none, for an input. Throws a quor::Exception for one that is
/// itself computed from this channel.
void setMathInput(SetupItem& channel, const quor::String& script, unsigned input,
                  const quor::RCPtr<SetupItem>& source);
/// Gives a channel that has just got its sensor the references that the sensor's program needs.
void connectMathInputs(SetupItem& channel);
/// Brings a script that an older program has left into the present form, when the user opens its channel.
/// Does nothing for all other channels.
void upgradeMathScript(SetupItem& channel);
