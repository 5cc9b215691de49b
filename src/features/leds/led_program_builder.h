#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "setup/model/setup_item.h"

/// Translates the LED rules of a setup to the records that a display runs, and stores them in each enabled
/// gauge that has rules. Also makes the hidden channels for the bits of patterns, the monitors for all
/// channels that are read, and on each page the mask of the groups that apply there.
///
/// Writes only values that differ, as a part of the caller's undo step. Use a new builder for each run.
class LEDProgramBuilder {
  public:
    explicit LEDProgramBuilder(Setup& setup) : setup(setup) {}

    /// Builds the programs, and returns the format of rules that a display has to support, 0 to 3. Throws a
    /// quor::Exception if a gauge can't store its program.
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
    std::map<quor::String, Item> unusedBitmaskChannels; // channels of earlier runs, by their names
    unsigned bitmaskCount = 0;
};

/// Returns the enabled rules of the setup's own item or of a gauge. Empty if its LEDs don't use rules.
std::vector<quor::RCPtr<SetupItem>> ledRulesInUse(SetupItem& owner);

/// Builds the programs before each save.
void plugInLedProgram();
