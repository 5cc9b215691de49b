#include "widgets/properties/property_info.h"

#include "framework/services/help_ids.h"

std::shared_ptr<const PropInfo> makePropInfo(PropCategory category, const quor::HelpIdData& help,
                                             int options) {
    return std::make_shared<PropInfo>(quor::PropertyDescription(help.key, help.title, help.tip, options),
                                      std::move(category));
}
