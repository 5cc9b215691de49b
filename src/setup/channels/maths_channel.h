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
        quor::RCPtr<SetupItem> channel; ///< null if none was chosen or found
        quor::units::UnitID units = {}; ///< set if the script reads other units than users see
    };

    bool isOk() const { return errors.empty(); }
    /// `statusText` tells in one line whether there are errors, and `details` explains the result.
    quor::String statusText() const;
    quor::String details() const;

    quor::StringList errors;
    /// The inputs that the script uses, counted from 0.
    std::map<unsigned, Input> inputs;
    /// The inputs in the order in which the display's program reads them.
    std::vector<unsigned> reads;
    std::vector<qtr::MathTokenRecord> names;
    /// The formula that the display will compute, as a script.
    quor::String interpretation;
    /// True if the script is stored and correct, but the display still computes the previous script.
    bool waitsForApply = false;
};

/// The script of a maths channel and its inputs. An input is a number such as "$1", or the name of a channel
/// in the script. Each input keeps its channel when the script changes.
///
/// The display reads the inputs through the channel's references. What the user has chosen is stored
/// separately, in the channel's children.
///
/// The constructor reads the setup, so make a new object after each edit. Each edit is one undo step, and
/// changes nothing if it fails.
class MathsChannel {
  public:
    /// If the channel has no maths sensor, edits do nothing.
    explicit MathsChannel(SetupItem& channel);

    const quor::String& script() const { return stored.text; }
    MathScriptCheck check(const quor::String& text) const;

    /// Stores a script. A script with errors is stored too, but the display still computes the previous
    /// script. An empty script changes nothing.
    void apply(const quor::String& text);
    /// Stores the script, and sets the channel of an input. Throws a quor::Exception if that channel is
    /// computed from the maths channel.
    void setInput(const quor::String& text, unsigned input, const quor::RCPtr<SetupItem>& source);
    /// Creates the references that the sensor's program needs. Call it after the channel has got its sensor.
    void connectInputs();
    /// Converts the script of an older setup. Call it when the user opens the channel.
    void upgrade();

    /// Returns the chain with the filters of the script's first input.
    InputModifierChain firstInput() const;
    /// Gives all uses of an input in the script the filters of its first use.
    void spreadFilters();

  private:
    using Sources = std::map<unsigned, quor::RCPtr<SetupItem>>;

    /// A text and the results of parsing it.
    struct Script {
        quor::String text;
        MathScriptCheck check; ///< without the channels of the inputs
        qtr::MathOperatorList program;
    };
    /// A reference that the display reads.
    struct Read {
        uint16_t number;
        unsigned input; ///< the script's input, or `unknownInput`
        bool isPicked;  ///< chosen by the user, not named in the script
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
