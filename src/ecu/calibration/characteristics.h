#pragma once

#include <string>
#include <vector>

#include "ecu/model/null_calibration.h"

namespace quorcom {

/// The characteristics of an A2L definition: the objects whose values a calibration stores even outside
/// regions. The results of this class don't depend on values, so that they are the same before and after
/// loading.
class Characteristics {
  public:
    struct Entry {
        const EcuObject* object;
        std::vector<DataRef> ranges;
    };

    explicit Characteristics(Qin& definition) : noValues(&definition) {}

    bool contains(const EcuObject& object) const;
    /// Returns the bytes of an object and of everything on which it depends, as merged ranges in ascending
    /// order.
    std::vector<DataRef> rangesOf(const EcuObject& object) const;
    /// Returns all characteristics that have bytes, in the order of the definition.
    std::vector<Entry> all() const;
    /// Returns a SHA-256 that changes if the values are at other addresses, or if their bytes have another
    /// meaning.
    std::string definitionDigest(const Entry& entry) const;

  private:
    /// Returns the object and everything on which it depends, depth first and without duplicates.
    std::vector<const MetaObject*> withDependencies(const EcuObject& object) const;
    uint32_t capacityOf(const MetaObject& object) const;
    std::vector<DataRef> ownRangesOf(const EcuObject& object) const;

    NullCalibration noValues;
};

} // namespace quorcom
