#pragma once

#include <map>
#include <memory>

#include "framework/models/random_access_model.h"
#include "sim/channels/sim_channel.h"
#include "sim/channels/sim_channel_filter.h"

class Setup;

/// The columns "Channel", "Value" and "Waveform".
class SimChannelsModelTraits : public quor::FieldTraitsColumns<std::shared_ptr<SimChannel>> {
  public:
    enum ColumnId { ChannelColumn, ValueColumn, WaveformColumn };

    SimChannelsModelTraits();

  private:
    Column& addColumn(const char* helpKey);
};

/// The channels that the simulator lists, in the setup's order. The model runs their waveforms.
class SimChannelsModel final : public quor::DequeModel<std::shared_ptr<SimChannel>, SimChannelsModelTraits> {
  public:
    /// Takes effect at the next `rebuild`.
    SimChannelFilter filter;

    /// Lists the channels of a setup that pass the filter. Channels that were listed before keep their row
    /// objects.
    void rebuild(Setup& setup);

    /// Sets the values that the waveforms have at a time in milliseconds. Returns true if any value has
    /// changed.
    bool updateWaveforms(uint32_t time);
    /// Sets the values of listed channels by their exact names. Skips channels that are computed from others
    /// in `values`.
    void setChannelValues(const std::map<quor::String, double>& values);

  private:
    Row createRow(Channel& channel);

    std::vector<std::weak_ptr<SimChannel>> activeWaveforms;
    bool areActiveWaveformsStale = false;
    bool haveRowsChanged = false; // true if a row has changed since the last rebuild
};
