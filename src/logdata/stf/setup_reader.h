#pragma once

#include <map>
#include <unordered_map>

#include "logdata/stf/file.h"
#include "setup/store/setup_item_adaptor.h"

namespace qtr::stf {

/// Fills a log's lists with what its logger was told to record and to make of it. Inputs, conversions and
/// outputs refer to each other; whatever is wrong with one of them stands in its message, and the others are
/// read.
class SetupReader {
  public:
    /// The file has a log item, and its facts are read.
    explicit SetupReader(File& file);

    /// Replaces all lists and the options. Throws a quor::OperationAbortedException when finding the ECU's
    /// definition is cancelled.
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
    std::map<quor::String, SetupItemAdaptor> records; ///< by their names
    std::unordered_map<Item, quor::RCPtr<Channel>> channels;
    std::unordered_map<Item, quor::RCPtr<LogSensorInfo>> sensors;
};

/// Gives a log's sources their samples and times. Each item with samples goes to the first source of its name
/// that has none.
void bindSamples(File& file);

} // namespace qtr::stf
