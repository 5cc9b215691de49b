#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "setup/model/setup_item.h"

/// Translates the LED rules for each enabled gauge to the records that a display runs. Also makes the hidden
/// channels and monitor gauges that the records need.
///
/// Writes as a part of the caller's undo step. Use a new builder for each run.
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

/// Returns the enabled rules of the setup's own item or of a gauge. Empty if no enabled gauge runs them.
std::vector<quor::RCPtr<SetupItem>> ledRulesInUse(SetupItem& owner);

/// Makes every save build the programs first.
void plugInLedProgram();
