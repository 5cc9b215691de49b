#pragma once

#include "framework/models/random_access_model.h"
#include "logdata/channels/log_channel_info.h"

namespace qtr {

/// One column, with the channels' names.
class LogChannelInfoModelTraits : public quor::FieldTraitsColumns<std::shared_ptr<LogChannelInfo>> {
  public:
    LogChannelInfoModelTraits() {
        columns.emplace_back().textGetter = [](const std::shared_ptr<LogChannelInfo>& info) {
            return info->name;
        };
    }
};

using LogChannelInfoModel = quor::DequeModel<std::shared_ptr<LogChannelInfo>, LogChannelInfoModelTraits>;

} // namespace qtr
