#pragma once

#include <functional>
#include <vector>

#include "framework/base/signal.h"
#include "framework/base/string.h"

namespace quor {
class Archive;
}

/// The setups that were opened or saved last, the latest first. Instances of the program share the list.
class RecentFiles {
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
    /// Puts the file at the top, and saves the list at once. When that fails, the log tells.
    void add(const quor::String& file);
    /// Names the files at their new path that lay there, and saves the list at once.
    void followFiles(const quor::String& from, const quor::String& to);
    /// Saves what `add` couldn't.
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
        void followFiles(const quor::String& from, const quor::String& to);
        void serialize(quor::Archive& archive);
    };

    /// False when there is nothing to read.
    bool takeOverStored();
    void change(const std::function<void()>& edit);

    List list;
    std::vector<quor::String> unsaved; // in the order in which they were added
    const quor::String path;
};
