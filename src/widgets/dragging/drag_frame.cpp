/*
 * Puts a picture into a translucent frame that can follow the pointer; `createImageDragFrame`
 * fills the frame through `setContent` and then sets its final size.
 */
#include "widgets/dragging/drag_frame.h"

#include <wx/sizer.h>

#include "widgets/buttons/icon_label.h"

namespace qwx {

namespace {

constexpr wxByte frameOpacity = 191;

} // namespace

DragFrame::DragFrame(wxWindow* parent) : DragOverlay(parent, "DragFrame", frameOpacity) {
    SetSizer(new wxBoxSizer(wxHORIZONTAL));
}

void DragFrame::setContent(wxWindow* content) {
    content->Reparent(this);
    SetMinSize(content->GetSize());
    GetSizer()->Add(content, 1, wxEXPAND);
    content->Show();
    Layout();
    Refresh();
}

void DragFrame::follow(const wxPoint& pointer) {
    Move(pointer - wxPoint(1, 1));
    Show();
}

DragFrame* createImageDragFrame(wxWindow* parent, const Icon& icon) {
    auto* frame = new DragFrame(parent);
    auto* image = new ImageWidget(frame, icon);
    const wxSize size = icon.bitmapSize(image);
    image->SetMinSize(size);
    frame->setContent(image);
    // `setContent` has set a minimum from the image's size at that time. It is removed so that it
    // can't enlarge the frame: an icon of 32 * 32 gets a frame of 34 * 34.
    frame->SetMinSize(wxDefaultSize);
    frame->SetSize(size + wxSize(2, 2));
    return frame;
}

} // namespace qwx
