#include "ecu/archive/data_ref.h"

#include <stdexcept>

namespace quorcom {

DataRef DataRef::fromComCode(const quor::EcuComCode& code) {
    return code.isShort() ? DataRef() : DataRef{code.code, code.size()};
}

quor::EcuComCode DataRef::toComCode() const {
    if (!hasAddress()) return {};
    quor::EcuComCode code{address};
    if (!code.setSize(size)) throw std::domain_error("EcuComCode::fromDataRef: Invalid size");
    return code;
}

bool DataRef::overlaps(const DataRef& other) const {
    return !isEmpty() && !other.isEmpty() && startKey() < other.endKey() && other.startKey() < endKey();
}

DataRef DataRef::movedBy(uint64_t bytes) const {
    return {bytes < noAddress - address ? uint32_t(address + bytes) : noAddress, size, extension};
}

} // namespace quorcom
