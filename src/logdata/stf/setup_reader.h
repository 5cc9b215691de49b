#pragma once

#include <map>
#include <unordered_map>

#include "logdata/stf/file.h"
#include "setup/store/setup_item_adaptor.h"

namespace qtr::stf {

/// Reads a logger's setup into the lists of a log: inputs, sensors, outputs and options. If an input or an
/// output is faulty, its message tells why, and all others are still read.
class SetupReader {
  public:
    /// The file must have a log item, and its LogFacts must have been read.
    explicit SetupReader(File& file);

    /// Replaces all lists and the options. Throws a quor::OperationAbortedException if the search for the
    /// ECU's definition is cancelled.
    void read();

  private:
    using Item = Velmora5::ItemHandle;

    void readMathChannels();
    void readSources();
    void readSources(const SetupItemAdaptor& parent, uint16_t tid);
    void readSource(const SetupItemAdaptor& item);
    void readSensors();
    void readOutputs();
    void readOutput(const SetupItemAdaptor& item);
    void readSensorOf(const SetupItemAdaptor& item, Output& output) const;
    quor::RCPtr<Channel> upstreamOf(const Output& output) const;
    void linkOutputs();
    void readOptions();
    LightRule readLightRule(const SetupItemAdaptor& item) const;
    LoggerCondition readCondition(const SetupItemAdaptor& item) const;

    File& file;
    const SetupItemAdaptor log;
    std::map<quor::String, SetupItemAdaptor> records; ///< by source name
    std::unordered_map<Item, quor::RCPtr<Channel>> channels;
    std::unordered_map<Item, quor::RCPtr<LogSensorInfo>> sensors;
};

/// Connects a log's sources with their samples and times.
void bindSamples(File& file);

} // namespace qtr::stf
