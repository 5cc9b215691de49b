#pragma once

#include <functional>
#include <type_traits> // wx/weakref.h needs it

#include <wx/weakref.h>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"
#include "widgets/actions/menu_popup.h"

class RecentFiles;

/// A menu of files. It has its own class so that `describeHelp` can recognise it and leave out its entries.
class RecentFilesList final : public qwx::MenuPopup {};

/// The menu of the setups that were opened or saved last. It is updated when the list changes.
class RecentFilesMenu : public quor::GuardedObject {
  public:
    using Open = std::function<void(const quor::String& path)>;

    RecentFilesMenu(RecentFiles& files, Open open);

    void appendTo(qwx::MenuPopup& parent);

  private:
    void fill();

    RecentFiles& files;
    const Open open;
    wxWeakRef<RecentFilesList> menu;
};
