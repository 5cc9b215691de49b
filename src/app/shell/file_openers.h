#pragma once

#include <functional>
#include <vector>

#include "framework/base/string_list.h"

/// What the program does with files that the user drops on it or names when it starts.
class FileOpeners {
  public:
    struct Opener {
        std::function<bool(const quor::String& path)> opens;
        std::function<void(const quor::String& path)> open;
        bool needsSetup = false; ///< the file goes into the open one
        /// Chooses what the user had no time to choose, before a file that is named at the start is opened.
        std::function<void()> prepareAtStart = {};
        /// Asks who has opened the file like a setup whether it goes into the open one.
        std::function<quor::String(const quor::String& path)> question = {};
        /// Opens all that are dropped together, at least one.
        std::function<void(const quor::StringList& paths)> openAll = {};
    };

    /// Earlier ones go first.
    void add(Opener opener) { openers.push_back(std::move(opener)); }
    /// Opens a file, or what a link leads to. The user is told when nothing opens files of its kind.
    void open(const quor::String& path) const;
    /// All files of the first one's kind where these go together, else the first one.
    void openDropped(const quor::StringList& paths) const;
    void openAtStart(const quor::String& path) const;
    /// For who wants to open a file like a setup: one that goes into a setup does so after a question, and of
    /// other kinds the user is told where they are opened. False for what may be a setup.
    bool offerOther(const quor::String& path) const;
    /// Whether a file that is named at the start has to wait for the first setup.
    bool needsSetup(const quor::String& path) const;

  private:
    const Opener* find(const quor::String& file) const;

    std::vector<Opener> openers;
};

/// Whether the file's name is that of a setup, or of a package of one.
bool isSetupFile(const quor::String& path);
