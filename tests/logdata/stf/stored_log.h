#pragma once

#include <span>

#include "framework/base/tagged_number_text.h"
#include "logdata/stf/log_store.h"

/// A log that a test fills with one line per channel.
struct StoredLog : LogStore {
    using LogStore::LogStore;

    /// Numbers in VID_RATE_MICROSEC that aren't periods.
    static constexpr int32_t variable = -1, constant = -3;

    /// Adds an input with its samples, and an output that reads it. Returns the input.
    template <class Number>
    Item record(const std::string& name, int32_t rate, const std::vector<Number>& samples) {
        Item source = append(TID_SOURCE, name);
        source.insertValueT<uint8_t>(VID_DATA_TYPE, quor::toRawDataType(quor::TaggedNumber(Number()).tag));
        add(log, TID_XQ99RECTAB, name).insertValueT<int32_t>(VID_RATE_MICROSEC, rate);
        add(log, TID_DATA, name).insertData(bytesOf(samples));
        show(name, source);
        return source;
    }
    Item show(const std::string& name, const Item& input) {
        Item output = append(TID_OUTPUT, name);
        output.createReference(RID_INPUT, VID_NAME, input);
        return output;
    }
    /// Gives inputs the same times, in milliseconds.
    void stamp(std::vector<Item> inputs, const std::vector<uint32_t>& stamps) {
        Item times = add(log, TID_CHANNEL, "Times " + std::to_string(log.itemCount(TID_CHANNEL)));
        times.insertValueT<uint8_t>(VID_BYTE_LENGTH, sizeof(uint32_t));
        times.appendItem(TID_TIME_BASE).insertValueT<int64_t>(VID_DIVISOR_64, 1000);
        times.appendItem(TID_DATA).insertData(bytesOf(stamps));
        for (Item& input : inputs) input.createReference(RID_TIME_INDEX, VID_NAME, times);
    }
    /// Adds an item with a name and an identifier to the log.
    Item append(uint16_t tid, const std::string& name) {
        Item item = add(log, tid, name);
        item.setUuid(quor::Uuid::create());
        return item;
    }

    template <class Number>
    static std::span<const char> bytesOf(const std::vector<Number>& numbers) {
        return {reinterpret_cast<const char*>(numbers.data()), numbers.size() * sizeof(Number)};
    }
};

/// Returns 0, 1, 2 and so on.
template <class Number>
std::vector<Number> countTo(size_t count) {
    std::vector<Number> numbers(count);
    for (size_t index = 0; index < count; ++index) numbers[index] = Number(index);
    return numbers;
}
