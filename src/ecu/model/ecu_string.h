#pragma once

#include "ecu/model/ecu_object.h"

namespace quorcom {

/// A text in the ECU's memory: UTF-8 where its elements have one byte, UTF-16 where they have two. With any
/// other size it can't be read or written.
class EcuString : public ModelClass<EcuString, EcuObject> {
  public:
    static constexpr ItemKind itemKind = ItemKind::String;

    using ModelClass::ModelClass;

    /// Returns the number of elements.
    uint16_t length() const { return elements; }
    void setLength(uint16_t length);

    ItemKind kind() const override { return itemKind; }
    void serialize(QinArchive& archive) override;
    /// Before V3.26, files contain only the name, the address, the length and two flags.
    void serializeQin(QinArchive& archive) override;
    void writeFixedRecord(QinArchive& archive) override;
    uint32_t dataSize(const ICalibration*) const override;
    /// Returns the text up to its first zero, with the state of its first byte.
    Reading<String> readText(const Dimensions&, const ICalibration*) const override;
    /// Writes as many whole characters as fit, and fills the rest with spaces. The states of the bytes don't
    /// change.
    bool writeText(const String& text, const Dimensions&, ByteState, ICalibration*) const override;

  private:
    bool holdsText() const;

    uint16_t elements = 0;
};

} // namespace quorcom
