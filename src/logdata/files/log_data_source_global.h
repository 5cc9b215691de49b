#pragma once

#include "logdata/files/log_data_source.h"

namespace qtr {

/// The data source of the global layer: the maths channels that all opened logs share. It has no file.
class LogDataSourceGlobal final : public LogDataSource {
  public:
    using LogDataSource::LogDataSource;

    bool isGlobalLayer() const override { return true; }
    Info info() const override { return {}; }
    void save(const quor::String& path) override;

  private:
    LogDataMarkerInfo load(const quor::String&) override { return {}; }
};

} // namespace qtr
