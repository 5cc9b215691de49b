#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "setup/model/setup_item.h"

/// Translates the LED rules of a setup into the flat records that a display runs, and keeps them in each
/// enabled gauge that has rules. With them come the hidden channels for the bits of patterns, monitors for
/// all channels that are read, and on each page the mask of the groups that apply there.
///
/// It writes only what differs, in the caller's step. A builder serves one run.
class LEDProgramBuilder {
  public:
    explicit LEDProgramBuilder(Setup& setup) : setup(setup) {}

    /// Answers the format of rules that a display must know, 0 to 3. Throws a quor::Exception when a gauge
    /// can't hold its program.
    uint8_t build();

  private:
    using Item = quor::RCPtr<SetupItem>;
    class Program;

    void buildInto(SetupItem& gauge, SetupItem& source);
    Item nextBitmaskChannel(const Item& pattern, size_t bit);
    void findBitmaskChannels();
    void removeUnusedBitmaskChannels();
    void writePageGroupMasks();

    Setup& setup;
    uint8_t version = 0;
    std::map<quor::String, Item> unusedBitmaskChannels; // those of earlier runs, by their names
    unsigned bitmaskCount = 0;
};

/// The rules that are switched on, of the setup's own item or of a gauge. None unless its LEDs follow rules.
std::vector<quor::RCPtr<SetupItem>> ledRulesInUse(SetupItem& owner);

/// Has the program built before each save.
void plugInLedProgram();
