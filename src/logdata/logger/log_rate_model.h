#pragma once

#include "framework/models/random_access_model.h"
#include "logdata/channels/log_rate.h"

namespace qtr {

class LogRateModelTraits : public quor::FieldTraitsColumns<LogRate> {
  public:
    LogRateModelTraits();
};

/// The rates at which the older loggers record, the fastest first. The row of a rate is its code in files.
class LogRateModel final : public quor::VectorModel<LogRate, LogRateModelTraits> {
  public:
    LogRateModel();
};

} // namespace qtr
