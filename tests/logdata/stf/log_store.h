#pragma once

#include <filesystem>
#include <vector>

#include "logdata/stf/file.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"
#include "support/temporary_folder.h"

/// A store-based log that a test builds item by item, as loggers do.
struct LogStore {
    using Item = SetupItemAdaptor;

    explicit LogStore(uint16_t loggerType = EQUIP_XQ1, uint32_t runTimeMs = 10'000)
        : log(root.appendItem(loggerType)) {
        log.insertValueT<uint32_t>(VID_RUNTIME, runTimeMs);
    }

    static Item add(Item parent, uint16_t tid, const std::string& name) {
        Item item = parent.appendItem(tid);
        item.setUtf8(VID_NAME, name);
        return item;
    }
    /// Adds an input and its record, with one sample every `periodMs`. The samples have 16 bits, the high
    /// byte first.
    Item addSource(const std::string& name, int32_t periodMs = 100) {
        add(log, TID_XQ99RECTAB, name).insertValueT<int32_t>(VID_RATE_MICROSEC, periodMs * 1000);
        return add(log, TID_SOURCE, name);
    }
    Item addOutput(const std::string& name, const Item& source) {
        Item output = add(log, TID_OUTPUT, name);
        if (source) output.createReference(RID_INPUT, VID_NAME, source);
        return output;
    }
    Item addSamples(const std::string& name, std::vector<uint8_t> bytes) {
        Item data = add(log, TID_DATA, name);
        data.insertData({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
        return data;
    }

    /// Saves the log, and returns its path.
    quor::String save() const {
        const quor::String path = (folder.path / "log.stf").string();
        if (session.saveFile(path) != VM5_ERROR_NONE) throw std::runtime_error("can't save the log");
        return path;
    }
    void openIn(qtr::stf::File& file, Velmora5::FileReading reading = Velmora5::FileReading::AsNeeded) const {
        file.open(save(), reading);
    }

    TemporaryFolder folder;
    Velmora5::Session session;
    Item root = session.root();
    Item log;
};
