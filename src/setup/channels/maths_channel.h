#pragma once

#include <map>
#include <optional>
#include <vector>

#include "framework/base/string_list.h"
#include "framework/units/unit_id.h"
#include "maths/math_operator_list.h"
#include "maths/math_parser.h"
#include "setup/channels/input_modifier_chain.h"

/// The result of checking a script for a maths channel.
struct MathScriptCheck {
    struct Input {
        quor::String name;              ///< as in the script; empty if the user chooses the channel
        quor::RCPtr<SetupItem> channel; ///< null if none was chosen, or if there is none with the name
        quor::units::UnitID units = {}; ///< set if the script reads other units than users see
    };

    bool isOk() const { return errors.empty(); }
    /// `statusText` tells in one line whether there are errors. `details` returns all errors, the
    /// interpretation, or a hint to apply the script.
    quor::String statusText() const;
    quor::String details() const;

    quor::StringList errors;
    /// The inputs that the script uses, counted from 0.
    std::map<unsigned, Input> inputs;
    /// The input for each place where the display's program reads one.
    std::vector<unsigned> reads;
    std::vector<qtr::MathTokenRecord> names;
    /// The formula that the display will compute, as a script.
    quor::String interpretation;
    /// True if the script was stored with an error that no longer exists. The display still computes the
    /// previous script until this one is applied again.
    bool waitsForApply = false;
};

/// The script of a maths channel and its inputs. An input is a number such as "$1", or the name of a channel
/// in the script. Each input keeps its channel when the script changes, and keeps its filters as long as the
/// script uses it.
///
/// The display reads references of the channel: one for each place where its program reads an input. The
/// channels that the user has chosen are stored in children of the channel, one for each input.
///
/// The constructor reads the setup, so make a new object after each edit. Each edit is one undo step. If it
/// fails, nothing changes.
class MathsChannel {
  public:
    /// If the channel has no maths sensor, edits do nothing.
    explicit MathsChannel(SetupItem& channel);

    const quor::String& script() const { return stored.text; }
    MathScriptCheck check(const quor::String& text) const;

    /// Stores a script. If other channels share it, only this one changes. A script with errors is also
    /// stored, so that the user can correct it. The display then still computes the previous script from the
    /// same channels. An empty script changes nothing.
    void apply(const quor::String& text);
    /// Stores the script, and sets the channel of an input, or none. Throws a quor::Exception if that channel
    /// is itself computed from the maths channel.
    void setInput(const quor::String& text, unsigned input, const quor::RCPtr<SetupItem>& source);
    /// Creates the references that the sensor's program needs. Call it after the channel has got its sensor.
    void connectInputs();
    /// Converts the script of an older setup. Call it when the user opens the channel.
    void upgrade();

    /// Returns the chain with the filters of the script's first input.
    InputModifierChain firstInput() const;
    /// Copies the filters of each input from the first place where it is read to all others.
    void spreadFilters();

  private:
    using Sources = std::map<unsigned, quor::RCPtr<SetupItem>>;

    /// A text and the results of parsing it.
    struct Script {
        quor::String text;
        MathScriptCheck check; ///< the channels of the inputs are neither set nor checked
        qtr::MathOperatorList program;
    };
    /// A reference that the display reads.
    struct Read {
        uint16_t number;
        unsigned input; ///< the script's input, or `unknownInput`
        bool isPicked;  ///< the user has chosen the channel, and the script doesn't name it
        quor::RCPtr<SetupItem> source;
    };

    static Script read(const quor::String& text);
    bool hasText() const;
    void readProgram();
    quor::units::UnitID keptUnits(const quor::RCPtr<SetupItem>& source) const;
    MathScriptCheck checkWith(const Script& script, const Sources& chosen) const;
    bool isComputed(const Script& script, const MathScriptCheck& check) const;

    /// Stores a script and the channels of its inputs. If only one input is new, the others keep their units.
    void store(const quor::String& text, Sources chosen, std::optional<unsigned> newInput = {});
    void storePicked(const Sources& chosen, bool keepsProgram);
    void storeTexts(const quor::String& script, const Sources& chosen);
    void storeReferences(const MathScriptCheck& check);
    void takeAsShown(uint16_t number);
    quor::RCPtr<SetupItem> itemOfInput(unsigned input);

    SetupItem& channel;
    quor::RCPtr<SetupItem> sensor;
    Script stored;
    Sources picked; // chosen by the user, including inputs that the script doesn't use at present
    Sources named;  // named in the stored script
    std::vector<Read> reads;
};
