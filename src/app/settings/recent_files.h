#pragma once

#include <functional>
#include <vector>

#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/services/shared_file.h"

namespace quor {
class Archive;
}

/// The setups that were opened or saved last, the latest first. Instances of the program share the list.
class RecentFiles : private quor::SharedFileOwner {
  public:
    static constexpr int limit = 10;

    /// "recent_files.xml" in the user's folder of the program.
    RecentFiles();
    explicit RecentFiles(quor::String path) : path(std::move(path)) {}
    RecentFiles(const RecentFiles&) = delete;

    /// The list was loaded, or a file was added.
    const quor::Signal<> changed;

    /// Does nothing without a list. A damaged one is set aside, and this one stays.
    void load();
    /// Puts the file at the top. The list is saved in the background; when that fails, the log tells.
    void add(const quor::String& file);
    /// Returns when all changes are saved, or the log tells why they aren't.
    void save();

    int count() const { return static_cast<int>(list.files.size()); }
    /// Empty when there are no more than `index` files.
    quor::String at(int index) const;
    /// The one added last.
    const quor::String& lastFile() const { return list.lastFile; }

  private:
    struct List {
        quor::String lastFile;
        std::vector<quor::String> files;

        void add(const quor::String& file);
        void serialize(quor::Archive& archive);
        bool operator==(const List&) const = default;
    };

    using Change = std::function<void(List&)>;

    void change(Change made);
    void takeOverStored(quor::Archive& stored) override;
    void store(quor::Archive& archive) override;
    void onSaveEnded(const std::exception_ptr& failure) override;

    List list;
    std::vector<Change> unsaved; // in the order in which they were made
    size_t storedCount = 0;      // of those that may be in the file already
    const quor::String path;
    quor::SharedFile file{*this}; // waits for its worker before the rest goes
};
