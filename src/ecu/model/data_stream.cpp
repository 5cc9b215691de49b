#include "ecu/model/data_stream.h"

#include "ecu/archive/qin_archive.h"
#include "framework/base/translate.h"

namespace quorcom {

String DataStream::typeName() const {
    return quor::translate("Data Stream");
}

void DataStream::serialize(QinArchive& archive) {
    ComArray::serialize(archive);
    serializeOwnFields(archive);
}

void DataStream::serializeOwnFields(QinArchive& archive) {
    archive.serializeThrough(sampleCount(), [this](uint16_t count) { setSampleCount(count); });
}

} // namespace quorcom
