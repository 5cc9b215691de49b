#include "ecu/model/com_code_resolver.h"

#include <algorithm>
#include <bit>

#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"
#include "framework/base/exception.h"
#include "framework/base/tagged_number_text.h"
#include "framework/base/translate.h"

namespace quorcom {

bool BytePack::isWhole() const {
    return std::popcount(mask) == size;
}

String BytePack::bitRangeText() const {
    if (mask == 0) return {};
    const int lowest = std::countr_zero(mask), highest = 7 - std::countl_zero(mask);
    if (lowest == highest)
        return lowest == 0 ? "LSB" : lowest == size - 1 ? "MSB" : String("B%0").arg(lowest).text();
    if (std::popcount(mask) == highest - lowest + 1) return String("B%0-B%1").arg(lowest).arg(highest);
    quor::StringList numbers;
    for (int byte = lowest; byte <= highest; ++byte)
        if ((mask >> byte & 1) != 0) numbers.push_back(quor::toString(byte));
    return "B{" + quor::join(numbers, ",") + "}";
}

void ResolvedComCode::moveToFront(const MetaObject* object) {
    const auto found = std::ranges::find(packs, object, &ObjectBytePack::object);
    if (found != packs.end()) std::rotate(packs.begin(), found, found + 1);
}

String ResolvedComCode::text() const {
    const auto& [object, pack] = packs.at(0);
    return pack.isWhole() || pack.mask == 0 ? object->name()
                                            : object->name() + " [" + pack.bitRangeText() + "]";
}

BytePack makeBytePack(const quor::EcuComCode& code, const DataRef& object, const Qin& definition) {
    BytePack pack{.size = uint8_t(object.size)};
    for (uint32_t address = code.code; address != code.code + code.size(); ++address) {
        if (!object.overlaps({address})) continue;
        const bool isBig = definition.byteOrder == quor::ByteOrder::Big;
        if (!isBig && definition.byteOrder != quor::ByteOrder::Little)
            throw quor::Exception(
                quor::translate("EcuComCodeResolver::makeBytePack: Unsupported Endian Mode"));
        const uint32_t place = address - object.address;
        const uint32_t significance = isBig ? object.size - 1 - place : place;
        if (significance < 8) pack.mask |= uint8_t(1 << significance);
    }
    return pack;
}

ResolvedComCode resolveCode(const quor::EcuComCode& code, const Qin& definition) {
    ResolvedComCode resolved{code, {}};
    const DataRef range = DataRef::fromComCode(code);
    for (const EcuObject* const object : definition.objectsAt(range))
        resolved.packs.push_back({object, makeBytePack(code, object->storage().dataRef, definition)});
    resolved.moveToFront(definition.parameterWith(range));
    return resolved;
}

} // namespace quorcom
