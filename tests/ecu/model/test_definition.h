/*
 * Gives tests a definition with a calibration in memory, plus helpers that fill it with options,
 * user scalars and enumerations. `TestDefinition` ties the two together: the calibration refers to
 * the definition, and the definition is told to use the calibration. Reads and writes of numbers
 * or bytes all end in one map, where a byte that was never written counts as missing data.
 */
#pragma once

#include <map>
#include <ostream>

#include "ecu/model/enumeration.h"
#include "ecu/model/i_calibration.h"
#include "ecu/model/option.h"
#include "ecu/model/qin.h"
#include "ecu/model/user_scalar.h"
#include "framework/base/tagged_number_text.h"

namespace quor {

// GoogleTest finds this by argument-dependent lookup, so it has to stay in the namespace of
// `TaggedNumber`. The tag is printed because numbers of different types can have the same text.
inline void PrintTo(const TaggedNumber& number, std::ostream* stream) {
    *stream << toText(number) << " (tag " << unsigned(number.tag) << ")";
}

} // namespace quor

namespace quorcom {

/// A calibration that has data wherever something was written.
class MemoryCalibration : public ICalibration {
  public:
    explicit MemoryCalibration(Qin& qin) : qin(qin) {}

    /// The bytes, by `DataRef::startKey`.
    std::map<uint64_t, uint8_t> memory;

    void put(uint32_t address, const std::vector<uint8_t>& bytes) {
        writeBytes({address, uint32_t(bytes.size())}, bytes, keepState);
    }
    std::vector<uint8_t> get(uint32_t address, uint32_t size) const {
        std::vector<uint8_t> bytes(size);
        readBytes({address, size}, bytes, {});
        return bytes;
    }

    Qin* definition() const override { return &qin; }
    // The byte at the lowest address lands in the lowest bits, so AB CD reads as 0xCDAB; byte
    // order is left to the callers. A single missing byte makes the whole read return an empty
    // value with state 0x40. The range may have at most 8 bytes, as the shift must stay below 64.
    Reading<EcuRaw> readRaw(const DataRef& range) const override {
        EcuRaw raw(0, range.size);
        for (uint32_t place = 0; place < range.size; ++place) {
            const auto found = memory.find(range.startKey() + place);
            if (found == memory.end()) return {{}, 0x40};
            raw.bytes |= uint64_t(found->second) << 8 * place;
        }
        return {raw, 0};
    }
    // The reference data is the same as the working data here, and the state of missing bytes is
    // dropped.
    ReferenceRaw readReferenceRaw(const DataRef& range) const override {
        return {readRaw(range).value, true};
    }
    bool writeRawMasked(const DataRef& range, const EcuRaw& value, const EcuRaw& mask, ByteState) override {
        // The old number is read first because the new one is merged into it under the mask. The
        // loop below splits the result in the order in which `readRaw` joined it.
        const EcuRaw raw = readRaw(range).value.merged(value, mask);
        for (uint32_t place = 0; place < raw.size; ++place)
            memory[range.startKey() + place] = uint8_t(raw.bytes >> 8 * place);
        countChange();
        return true;
    }
    // Reads byte by byte, so that a gap marks only its own state and not its neighbours. Either
    // span may be empty if the caller doesn't want it; otherwise it needs room for the whole
    // range. The result is true even where data is missing, which only the states tell.
    bool readBytes(const DataRef& range, std::span<uint8_t> bytes,
                   std::span<ByteState> states) const override {
        for (uint32_t place = 0; place < range.size; ++place) {
            const auto [raw, state] = readRaw({range.address + place, 1, range.extension});
            if (!bytes.empty()) bytes[place] = uint8_t(raw.bytes);
            if (!states.empty()) states[place] = state;
        }
        return true;
    }
    bool writeBytes(const DataRef& range, std::span<const uint8_t> bytes, ByteState) override {
        for (uint32_t place = 0; place < range.size; ++place) memory[range.startKey() + place] = bytes[place];
        countChange();
        return true;
    }
    // The states are ignored, since a byte has data here as soon as it is written.
    bool writeBytes(const DataRef& range, std::span<const uint8_t> bytes,
                    std::span<const ByteState>) override {
        return writeBytes(range, bytes, keepState);
    }

  private:
    Qin& qin;
};

/// A definition with its calibration.
struct TestDefinition {
    TestDefinition() { qin.setCalibration(&calibration); }

    /// Adds an option. Each one has 16 bytes of its own.
    Option& addOption(TaggedNumber::Tag type, Scaling scaling = {}, uint64_t bitMask = 0) {
        Option& option = qin.add<Option>();
        // The tag itself tells the storage: its size bits give the bytes, its flags the sign and
        // the floating point. Option 0 lies at 0x1000, option 1 at 0x1010.
        option.setStorage({.dataRef = {0x1000U + 16 * option.index(), type & TaggedNumber::sizeMask},
                           .isSigned = (type & TaggedNumber::signedFlag) != 0,
                           .isFloating = (type & TaggedNumber::floatingFlag) != 0,
                           .bitMask = bitMask});
        // Size, sign and floating point don't tell a Bool, so an attribute has to.
        if (type == TaggedNumber::Bool) option.setAttribute("bool", {});
        option.setScaling(std::move(scaling));
        return option;
    }
    /// Adds a user scalar that is active and keeps fractions.
    UserScalar& addUserScalar(const String& name, double scale, double offset = 0) {
        UserScalar& scalar = qin.add<UserScalar>(name);
        scalar.setSettings({.scale = {scale}, .offset = {offset}, .fraction = true});
        scalar.setActive(true);
        return scalar;
    }
    // The object finds its enumeration by index, so it must belong to this definition.
    Enumeration& enumerate(ComType& object, std::vector<Enumeration::Entry> entries) {
        Enumeration& enumeration = qin.add<Enumeration>();
        enumeration.entries = std::move(entries);
        object.setEnumerationIndex(enumeration.index());
        return enumeration;
    }

    // Members are built in this order, so the calibration gets a finished definition.
    Qin qin;
    MemoryCalibration calibration{qin};
};

} // namespace quorcom
