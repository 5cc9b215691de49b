#pragma once

#include <map>
#include <optional>
#include <vector>

#include "framework/base/string_list.h"
#include "framework/units/unit_id.h"
#include "maths/math_operator_list.h"
#include "maths/math_parser.h"
#include "setup/channels/input_modifier_chain.h"

/// What a script means as that of a maths channel.
struct MathScriptCheck {
    struct Input {
        quor::String name;              ///< where the script names the channel; else the user picks it
        quor::RCPtr<SetupItem> channel; ///< null when none is picked, or none has the name
        quor::units::UnitID units = {}; ///< the script's own, while the channel is shown in others
    };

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

/// The script of a maths channel and its inputs: "$1" is one, and so is each channel that the script names.
/// An input has a channel, which stays whatever becomes of the script around it, and filters while it is
/// read.
///
/// The display reads references of the channel, one for each place at which its program takes an input. What
/// the user picked stands in the channel's children, one for each input.
///
/// It reads the setup when it is made, and is of no use after an edit. Edits are one undo step each, all or
/// nothing.
class MathsChannel {
  public:
    /// For a channel without a maths sensor, every edit does nothing.
    explicit MathsChannel(SetupItem& channel);

    const quor::String& script() const { return stored.text; }
    MathScriptCheck check(const quor::String& text) const;

    /// Stores a script, for this channel alone if others share it. One with errors is kept for the user to
    /// mend: until then the display computes what it did before, from the same channels. An empty one changes
    /// nothing.
    void apply(const quor::String& text);
    /// Stores the script with another channel, or none, for an input. Throws a quor::Exception for one that
    /// is itself computed from this channel.
    void setInput(const quor::String& text, unsigned input, const quor::RCPtr<SetupItem>& source);
    /// Gives a channel that has just got its sensor the references that the sensor's program needs.
    void connectInputs();
    /// Brings a script that an older program has left into the present form, when the user opens its channel.
    void upgrade();

    /// With the filters of the script's first input.
    InputModifierChain firstInput() const;
    /// Filters an input at all places where it is read as at the first one.
    void spreadFilters();

  private:
    using Sources = std::map<unsigned, quor::RCPtr<SetupItem>>;

    /// A text, read once.
    struct Script {
        quor::String text;
        MathScriptCheck check; ///< without the inputs' channels, and without what is wrong with those
        qtr::MathOperatorList program;
    };
    /// A reference that the display reads.
    struct Read {
        uint16_t number;
        unsigned input; ///< of the script; `unknownInput` while an earlier one is computed
        bool isPicked;  ///< by the user, and not named by the script
        quor::RCPtr<SetupItem> source;
    };

    static Script read(const quor::String& text);
    bool hasText() const;
    void readProgram();
    quor::units::UnitID keptUnits(const quor::RCPtr<SetupItem>& source) const;
    MathScriptCheck checkWith(const Script& script, const Sources& chosen) const;
    bool isComputed(const Script& script, const MathScriptCheck& check) const;

    /// With a new input alone, the others come as they did.
    void store(const quor::String& text, Sources chosen, std::optional<unsigned> newInput = {});
    void storePicked(const Sources& chosen, bool keepsProgram);
    void storeTexts(const quor::String& script, const Sources& chosen);
    void storeReferences(const MathScriptCheck& check);
    void takeAsShown(uint16_t number);
    quor::RCPtr<SetupItem> itemOfInput(unsigned input);

    SetupItem& channel;
    quor::RCPtr<SetupItem> sensor;
    Script stored;
    Sources picked; // by the user, also for inputs that the script doesn't use now
    Sources named;  // by the stored script
    std::vector<Read> reads;
};
