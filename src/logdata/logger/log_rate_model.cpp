/*
 * Lists the older loggers' rates in one text column that sorts by period, since sorting by text
 * would put 100 before 20.
 */
#include "logdata/logger/log_rate_model.h"

#include "setup/model/rate_code.h"

namespace qtr {

LogRateModelTraits::LogRateModelTraits() {
    Column& column = columns.emplace_back();
    column.textGetter = &LogRate::text;
    column.roleGetters[quor::ValueRole::SortKey] = [](const LogRate& rate) {
        return quor::Variant(double(periodNs(rate)));
    };
}

LogRateModel::LogRateModel() {
    // Rows must be added in code order, without gaps.
    for (uint8_t code = 0; code < rateCodeCount; ++code)
        rows().push_back(LogRate::fromMilliseconds(int32_t(ratePeriodMs(code))));
}

} // namespace qtr
