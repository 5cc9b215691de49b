#pragma once

#include <cstdint>
#include <vector>

#include "framework/base/can_id.h"
#include "setup/model/setup_item.h"

/// The signals that a port receives from a DuDaZ Z800. This control unit sends a data set: a row of values
/// under one identifier.
///
/// The caller makes the undo step.
class DudazZ800 {
  public:
    static constexpr uint8_t noDataSet = 0;

    DudazZ800(Setup& setup, uint32_t port) : setup(setup), port(port) {}

    /// Returns the identifier that a new unit uses for a data set.
    static quor::CanId usualCanId(uint8_t dataSetType);

    /// Returns 1, 3 or `noDataSet`.
    uint8_t dataSetType() const;
    /// Replaces the port's data set and its channels. Throws a quor::InternalException for an unknown type.
    void setDataSet(uint8_t type, quor::CanId id) const;
    /// Removes the channels of the data set. Channels that the user has computed from them stay.
    void removeDataSet() const;

    /// The data set's identifier; 256 without a data set.
    quor::CanId canId() const;
    void setCanId(quor::CanId id) const;

    /// Returns the end of the names of the port's channels, such as "_Z800_P1".
    quor::String portSuffix() const;

  private:
    std::vector<quor::RCPtr<SetupItem>> rawSources() const;

    Setup& setup;
    const uint32_t port;
};
