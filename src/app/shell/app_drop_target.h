#pragma once

#include <functional>

#include <wx/dnd.h>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

/// Opens the first of the files that are dropped on the window. Accepts none while a modal dialog is open.
class AppDropTarget final : public wxFileDropTarget, public quor::GuardedObject {
  public:
    using Open = std::function<void(const quor::String& path)>;

    explicit AppDropTarget(Open open) : open(std::move(open)) {}

    wxDragResult OnDragOver(wxCoord x, wxCoord y, wxDragResult result) override;
    bool OnDropFiles(wxCoord x, wxCoord y, const wxArrayString& files) override;

  private:
    const Open open;
};
