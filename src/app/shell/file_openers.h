#pragma once

#include <functional>
#include <vector>

#include "framework/base/string.h"

/// What the program does with files that the user drops on it or names when it starts.
class FileOpeners {
  public:
    struct Opener {
        std::function<bool(const quor::String& path)> opens;
        std::function<void(const quor::String& path)> open;
        bool needsSetup = false; ///< the file goes into the open one
        /// Chooses what the user had no time to choose, before a file that is named at the start is opened.
        std::function<void()> prepareAtStart = {};
    };

    /// Earlier ones go first.
    void add(Opener opener) { openers.push_back(std::move(opener)); }
    /// Opens a file, or what a link leads to. The user is told when nothing opens files of its kind.
    void open(const quor::String& path) const;
    void openAtStart(const quor::String& path) const;
    /// Whether a file that is named at the start has to wait for the first setup.
    bool needsSetup(const quor::String& path) const;

  private:
    const Opener* find(const quor::String& file) const;

    std::vector<Opener> openers;
};

/// Whether the file's name is that of a setup, or of a package of one.
bool isSetupFile(const quor::String& path);
