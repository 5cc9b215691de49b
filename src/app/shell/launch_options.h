#pragma once

#include <wx/arrstr.h>

#include "framework/base/string_list.h"

/// The options and files of the command line.
struct LaunchOptions {
    /// `arguments` begin with the program itself.
    explicit LaunchOptions(const wxArrayString& arguments);

    quor::StringList files;
    /// True if another program controls this one, which stays hidden until it is told to show itself.
    bool isAutomated = false;
    /// One of these is true if the program only registers or unregisters itself for automation clients.
    bool registersServer = false;
    bool unregistersServer = false;
    /// True if the program runs to take pictures for the manual.
    bool takesHelpPictures;
};
