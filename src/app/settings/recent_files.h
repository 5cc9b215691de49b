#pragma once

#include <functional>
#include <vector>

#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/services/shared_file.h"

namespace quor {
class Archive;
}

/// The setups that were opened or saved last, the latest first. All running instances of the program share
/// the list.
class RecentFiles : private quor::SharedFileOwner {
  public:
    static constexpr int limit = 10;

    /// Uses "recent_files.xml" in the program's folder of user data.
    RecentFiles();
    explicit RecentFiles(quor::String path) : path(std::move(path)) {}
    RecentFiles(const RecentFiles&) = delete;

    /// Emitted when the list has changed.
    const quor::Signal<> changed;

    /// Loads the list, if its file exists. A damaged file is set aside, and the list stays as it is.
    void load();
    /// Puts the file at the top of the list, and saves the list in the background.
    void add(const quor::String& file);
    /// Waits until all changes are saved. If that fails, an error is logged.
    void save();

    int count() const { return static_cast<int>(list.files.size()); }
    /// Returns the path at a place in the list, or an empty one after its end.
    quor::String at(int index) const;
    /// The file that was added last.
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
    size_t storedCount = 0;      // how many changes in `unsaved` are part of the latest save
    const quor::String path;
    quor::SharedFile file{*this}; // its destructor waits for a running save
};
