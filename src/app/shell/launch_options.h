#pragma once

#include <wx/arrstr.h>

#include "framework/base/string_list.h"

/// What the command line asks for.
struct LaunchOptions {
    /// The first argument is the program itself.
    explicit LaunchOptions(const wxArrayString& arguments);

    quor::StringList files;
    /// Another program drives this one, which shows nothing until it is told to.
    bool isAutomated = false;
    /// The program only makes itself known to automation clients, or takes that back.
    bool registersServer = false;
    bool unregistersServer = false;
    /// The program shows itself for pictures of the manual.
    bool takesHelpPictures;
};
