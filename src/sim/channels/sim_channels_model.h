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

/// The channels that the simulator lists, in the setup's order. It runs their waveforms.
class SimChannelsModel final : public quor::DequeModel<std::shared_ptr<SimChannel>, SimChannelsModelTraits> {
  public:
    /// Counts from the next `rebuild` on.
    SimChannelFilter filter;

    /// Lists the channels of a setup that pass the filter. Those that stay keep their rows' objects, and
    /// where nothing has changed, nothing is announced.
    void rebuild(Setup& setup);

    /// Sets the values that are due at a time in milliseconds. Whether any has changed.
    bool updateWaveforms(uint32_t time);
    /// By the channels' exact names. Those of no row are passed over, and so is what is converted from
    /// another one of them, such as its maximum.
    void setChannelValues(const std::map<quor::String, double>& values);

  private:
    Row createRow(Channel& channel);

    std::vector<std::weak_ptr<SimChannel>> activeWaveforms;
    bool areActiveWaveformsStale = false;
    bool haveRowsChanged = false; // since the last rebuild
};
