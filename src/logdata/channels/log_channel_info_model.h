/*
 * Gives lists of channel infos and of sensor infos one text column, read from `name`, with the
 * same traits for both pointer types.
 */
#pragma once

#include "framework/models/random_access_model.h"
#include "logdata/channels/log_channel_info.h"

namespace qtr {

/// The only column of a table of infos: their names.
template <class Pointer>
class NamedInfoTraits : public quor::FieldTraitsColumns<Pointer> {
  public:
    NamedInfoTraits() {
        // The getter dereferences the pointer, so a row must not be null.
        this->columns.emplace_back().textGetter = [](const Pointer& info) { return info->name; };
    }
};

using LogChannelInfoModelTraits = NamedInfoTraits<std::shared_ptr<LogChannelInfo>>;
using LogChannelInfoModel = quor::DequeModel<std::shared_ptr<LogChannelInfo>, LogChannelInfoModelTraits>;
using LogSensorInfoModelTraits = NamedInfoTraits<quor::RCPtr<LogSensorInfo>>;
using LogSensorInfoModel = quor::DequeModel<quor::RCPtr<LogSensorInfo>, LogSensorInfoModelTraits>;

} // namespace qtr
