#pragma once

#include <string>
#include <vector>

#include "ecu/model/null_calibration.h"

namespace quorcom {

/// The objects of an A2L definition whose values a calibration keeps, wherever they lie. What it tells of
/// them doesn't depend on any value, so that it is the same before and after loading: an axis of variable
/// size counts with all the points that it has room for.
class Characteristics {
  public:
    struct Entry {
        const EcuObject* object;
        std::vector<DataRef> ranges;
    };

    explicit Characteristics(Qin& definition) : noValues(&definition) {}

    bool contains(const EcuObject& object) const;
    /// Its bytes, and those of all that it depends on; ascending and merged.
    std::vector<DataRef> rangesOf(const EcuObject& object) const;
    /// Those that have bytes, in the definition's order.
    std::vector<Entry> all() const;
    /// The SHA-256 of all that tells where its values are, and what their bytes mean.
    std::string definitionDigest(const Entry& entry) const;

  private:
    /// Itself first, then depth first, each once.
    std::vector<const MetaObject*> withDependencies(const EcuObject& object) const;
    uint32_t capacityOf(const MetaObject& object) const;
    std::vector<DataRef> ownRangesOf(const EcuObject& object) const;

    NullCalibration noValues;
};

} // namespace quorcom
