/*
 * Builds a small ECU definition in memory and opens a calibration on it, as the shared ground of
 * several tests. A test adds regions, options, maps and extension texts, calls `start`, and then
 * writes and reads bytes through the new calibration. `put`, `get`, `statesOf` and `saved`
 * dereference the calibration, so `start` or `open` has to come first. The free functions at the
 * end reduce objects and messages to plain lists that a test can compare.
 */
#pragma once

#include <gmock/gmock.h>

#include "ecu/calibration/calibration.h"
#include "ecu/calibration/calibration_file.h"
#include "ecu/extension/ecu_def_extension.h"
#include "ecu/extension/extension_file_source.h"
#include "ecu/model/log_map.h"
#include "ecu/model/map.h"
#include "ecu/model/parameter.h"
#include "ecu/model/region.h"
#include "ecu/model/table.h"
#include "ecu/model/test_definition.h"
#include "framework/serial/streams/memory_streams.h"

namespace quorcom {

/// A definition and its calibration. Tests add items to the definition before they call `start`.
struct TestCalibration {
    using Bytes = std::vector<uint8_t>;

    TestCalibration() {
        qin->name = "TESTECU";
        qin->version = "1.20";
        qin->padNameAndVersion();
        qin->updateIdentity();
    }

    // The end reference covers the last `checksumSize` bytes of the range: for {0, 0x100} and the
    // default of 1 it is address 0xFF, size 1. The checksum has to fit in the range, since the
    // subtraction is unsigned.
    Region& addRegion(const String& name, const DataRef& range, uint32_t layoutMode = Region::uncheckedLayout,
                      uint32_t checksumSize = 1) {
        Region& region = qin->add<Region>();
        region.set(range.size, range, {}, name, 0);
        region.layoutMode = layoutMode;
        region.endRef = {range.address + range.size - checksumSize, checksumSize, range.extension};
        return region;
    }
    /// Adds an option with a signed byte. The first one is at address 0.
    Option& addOption(const String& name) {
        Option& option = qin->add<Option>(name);
        // The index doubles as the address, so options added in a row occupy consecutive bytes and
        // one `put` at address 0 can set them together.
        option.setStorage({.dataRef = {uint32_t(option.index()), 1}, .isSigned = true});
        return option;
    }
    Map& addMap(const String& name, uint32_t address, uint32_t columns, uint32_t rows) {
        Map& map = qin->add<Map>(name, DataRef{address, 2});
        map.axis(0).setSize(columns);
        map.axis(1).setSize(rows);
        return map;
    }
    // Each call appends another source, so a fixture can give common settings and a test can add
    // its own.
    void extend(const std::string& text) {
        qin->extensionSources.push_back(std::make_shared<ExtensionFileSource>("", "test.edx", text));
    }
    // A second call replaces the calibration with a new one on the same definition, which by then
    // may hold more items.
    Calibration& start() { return *(calibration = new Calibration(qin)); }

    void set(const String& option, const TaggedNumber& raw) {
        EXPECT_TRUE(qin->find<Option>(option)->writeRaw(raw, {}, keepState, calibration.get()));
    }
    bool put(uint32_t address, const Bytes& bytes, ByteState state = keepState, uint16_t extension = 0) {
        return calibration->writeBytes({address, uint32_t(bytes.size()), extension}, bytes, state);
    }
    // The empty list in place of the states asks for the bytes alone; `statesOf` does the reverse.
    Bytes get(const DataRef& range) const {
        Bytes bytes(range.size);
        calibration->readBytes(range, bytes, {});
        return bytes;
    }
    Bytes statesOf(const DataRef& range) const {
        Bytes states(range.size);
        calibration->readBytes(range, {}, states);
        return states;
    }
    std::string saved() const {
        quor::StdStringStream file(INT32_MAX);
        quor::parsers::ListReporter reporter;
        EXPECT_EQ(calibration->saveToBuffer(file, &reporter), ICalibration::SaveStatus::Saved);
        // The streamed part is evaluated only when the expectation fails, so an empty message list
        // is not indexed.
        EXPECT_TRUE(reporter.isOk()) << reporter.messages()[0].text;
        return file.take();
    }
    /// Opens a calibration file, and returns the messages.
    quor::StringList open(std::span<const char> file) {
        quor::StringList messages;
        calibration = openCalibration(file, qin, messages);
        return messages;
    }

    // Declared before the calibration, so that this reference is released after the calibration's.
    quor::RefCountedGuardedPtr<Qin> qin = new Qin;
    quor::RefCountedGuardedPtr<Calibration> calibration;
};

inline quor::StringList namesOf(const std::vector<const EcuObject*>& objects) {
    quor::StringList names;
    for (const EcuObject* const object : objects) names.push_back(object->name());
    return names;
}

inline std::vector<std::string> textsOf(const quor::parsers::ListReporter& reporter) {
    std::vector<std::string> texts;
    for (const quor::parsers::Message& message : reporter.messages()) texts.push_back(message.text);
    return texts;
}

} // namespace quorcom
