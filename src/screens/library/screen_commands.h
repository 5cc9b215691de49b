#pragma once

#include <functional>

#include "framework/base/string.h"

class ScreenPage;
class wxWindow;
struct UserTask;

namespace qwx {
class CacheContext;
}

// The first three functions open a dialog that isn't modal, and do their work when the user accepts it. The
// cache may be null.

/// Replaces the page by one from a file. Throws a quor::Exception without a cache.
void ImportScreen(wxWindow* parent, ScreenPage& page, qwx::CacheContext* cache);
/// Replaces the page by a copy of another page of its setup.
void DuplicateScreen(wxWindow* parent, ScreenPage& page, qwx::CacheContext* cache);
/// Moves the page to the place of another one.
void MoveScreen(wxWindow* parent, ScreenPage& page, qwx::CacheContext* cache);

/// Asks the user where to save the task's package, and saves it there.
using ScreenPackageSaver = std::function<void(const UserTask& task)>;
/// Sets the function that saves screen packages. Called at program start.
void setScreenPackageSaver(ScreenPackageSaver saver);
/// Makes a package with the page and all that it needs, and lets the user save it.
void saveScreenAsPackage(wxWindow* parent, const ScreenPage& page);
