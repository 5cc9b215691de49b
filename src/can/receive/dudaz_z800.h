#pragma once

#include <cstdint>
#include <vector>

#include "framework/base/can_id.h"
#include "setup/model/setup_item.h"

/// What a port receives of a DuDaZ Z800. That control unit sends one of its data sets: a row of values under
/// one identifier, each known by its position. This is a view of the setup's items, and keeps none of them.
///
/// Changes belong to the caller's undo step.
class DudazZ800 {
  public:
    static constexpr uint8_t noDataSet = 0;

    DudazZ800(Setup& setup, uint32_t port) : setup(setup), port(port) {}

    /// With which the unit leaves its maker.
    static quor::CanId usualCanId(uint8_t dataSetType);

    /// 1, 3 or `noDataSet`.
    uint8_t dataSetType() const;
    /// Replaces the port's channels by those of a set: its values, and a channel for each flag. Throws a
    /// quor::InternalException for an unknown set, once the former one is removed.
    void setDataSet(uint8_t type, quor::CanId id) const;
    /// What the user has computed from its channels stays, and so do scalars and masks, which ports share.
    void removeDataSet() const;

    /// A standard one; 256 without a data set.
    quor::CanId canId() const;
    void setCanId(quor::CanId id) const;

    /// With which the names of its channels end: "_Z800_P1".
    quor::String portSuffix() const;

  private:
    std::vector<quor::RCPtr<SetupItem>> rawSources() const;

    Setup& setup;
    const uint32_t port;
};
