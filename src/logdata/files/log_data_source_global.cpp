/*
 * Refuses every save, since the global layer has no file.
 */
#include "logdata/files/log_data_source_global.h"

namespace qtr {

void LogDataSourceGlobal::save(const quor::String&) {
    throw quor::Exception(quor::translate("Cannot save global maths data source"));
}

} // namespace qtr
