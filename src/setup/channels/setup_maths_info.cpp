/*
 * Gathers constants, functions, units and the channels with their display units for maths scripts,
 * and passes on changes of the channel model as mathInfoChanged.
 */
#include "setup/channels/setup_maths_info.h"

#include "maths/built_in_functions.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"

SetupMathInfo::SetupMathInfo(Setup& setup) : setup(setup) {
    setup.part<UnifiedChannelModel>().changed.connect(this,
                                                      [this](const auto&...) { mathInfoChanged.emit(); });
}

std::shared_ptr<const qtr::MathInfo> SetupMathInfo::getMathInfo() const {
    // A new object for each call, so later calls don't alter one that a caller still holds.
    auto info = std::make_shared<qtr::MathInfo>();
    info->constants = qtr::builtInConstants();
    info->functions = qtr::deviceFunctions();
    info->units = std::make_shared<quor::units::UnitSystem>();
    for (const auto& channel : setup.part<UnifiedChannelModel>().rows())
        info->channels.push_back({channel->name(), channel->displayUnits()});
    return info;
}
