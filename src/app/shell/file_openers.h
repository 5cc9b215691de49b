#pragma once

#include <functional>
#include <vector>

#include "framework/base/string.h"

/// Opens files that the user drops on the window or names when the program starts. Features add the openers.
class FileOpeners {
  public:
    struct Opener {
        std::function<bool(const quor::String& path)> opens;
        std::function<void(const quor::String& path)> open;
        bool needsSetup = false; ///< true if the file is imported into the open setup
        /// Called before a file that was named at the start is imported, to select its destination.
        std::function<void()> prepareAtStart = {};
    };

    /// Adds an opener. If several can open a file, the one that was added first does.
    void add(Opener opener) { openers.push_back(std::move(opener)); }
    /// Opens a file, or the target of a link. Shows a message if no opener accepts files with its extension.
    void open(const quor::String& path) const;
    void openAtStart(const quor::String& path) const;
    /// True if the file can only be opened while a setup is open.
    bool needsSetup(const quor::String& path) const;

  private:
    const Opener* find(const quor::String& file) const;

    std::vector<Opener> openers;
};

/// True if the file's name is that of a setup, locked or not.
bool isSetupFile(const quor::String& path);
