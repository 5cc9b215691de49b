#pragma once

#include <cstdint>
#include <vector>

#include "ecu/archive/data_ref.h"
#include "framework/base/string.h"

namespace quorcom {

class EcuObject;
class MetaObject;
class Qin;

/// Which bytes of an object a communication code covers.
struct BytePack {
    uint8_t mask = 0; ///< a bit for each of the eight least significant bytes
    uint8_t size = 0; ///< of the object

    bool isWhole() const;
    /// "LSB", "MSB", "B1", "B0-B2" or "B{0,2}"; empty without bytes.
    quor::String bitRangeText() const;
};

struct ObjectBytePack {
    const EcuObject* object;
    BytePack pack;
};

/// The objects in the bytes of a communication code.
struct ResolvedComCode {
    quor::EcuComCode code;
    std::vector<ObjectBytePack> packs;

    void moveToFront(const MetaObject* object);
    /// The name of the first, and which of its bytes are meant unless all are. There has to be one.
    quor::String text() const;
};

// Where a byte is covered, both throw an Exception unless the definition is plainly big- or little-endian.

BytePack makeBytePack(const quor::EcuComCode& code, const DataRef& object, const Qin& definition);
/// The parameter that has exactly this code comes first.
ResolvedComCode resolveCode(const quor::EcuComCode& code, const Qin& definition);

} // namespace quorcom
