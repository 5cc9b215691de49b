#pragma once

#include <functional>

#include "framework/base/string.h"

class ScreenPage;
class wxWindow;
struct UserTask;

namespace qwx {
class CacheContext;
}

// These open a dialog that isn't modal, and work when the user accepts it, unless the page has gone by then.
// The dialog closes with the setup. The cache may be null.

/// Replaces the page by one of a file. Throws a quor::Exception without a cache.
void ImportScreen(wxWindow* parent, ScreenPage& page, qwx::CacheContext* cache);
/// Replaces the page by another one of its setup.
void DuplicateScreen(wxWindow* parent, ScreenPage& page, qwx::CacheContext* cache);
/// Gives the page the place of another one.
void MoveScreen(wxWindow* parent, ScreenPage& page, qwx::CacheContext* cache);

/// Asks where the task's package belongs, and saves it there.
using ScreenPackageSaver = std::function<void(const UserTask& task)>;
/// Called at program start.
void setScreenPackageSaver(ScreenPackageSaver saver);
/// Hands the saver a package with the page and all that it needs.
void saveScreenAsPackage(wxWindow* parent, const ScreenPage& page);
