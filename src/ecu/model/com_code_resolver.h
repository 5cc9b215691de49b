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
    uint8_t mask = 0; ///< one bit for each byte, beginning with the least significant one
    uint8_t size = 0; ///< the number of bytes of the object

    bool isWhole() const;
    /// Returns a text such as "LSB", "MSB", "B1", "B0-B2" or "B{0,2}". It is empty if no bytes are covered.
    quor::String bitRangeText() const;
};

struct ObjectBytePack {
    const EcuObject* object;
    BytePack pack;
};

/// The objects whose bytes a communication code covers.
struct ResolvedComCode {
    quor::EcuComCode code;
    std::vector<ObjectBytePack> packs;

    void moveToFront(const MetaObject* object);
    /// Returns the name of the first object, such as "Gear", or "Gear [LSB]" if not all of its bytes are
    /// covered. There has to be at least one object.
    quor::String text() const;
};

// These functions can throw an Exception if the definition is neither big-endian nor little-endian.

BytePack makeBytePack(const quor::EcuComCode& code, const DataRef& object, const Qin& definition);
/// Returns the objects that the code covers. A parameter that has exactly this code comes first.
ResolvedComCode resolveCode(const quor::EcuComCode& code, const Qin& definition);

} // namespace quorcom
