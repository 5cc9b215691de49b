/*
 * Paints one drop button of the docking display. The constructor loads a normal and a hovered
 * image for the position, setHovered switches between them by repainting, and onPaint draws the
 * current one in the middle of a bordered square.
 */
#include "docking/dock_site.h"

#include <map>
#include <stdexcept>
#include <utility>

#include <wx/dcclient.h>

#include "framework/base/translate.h"
#include "widgets/graphics/display_scale.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/theme.h"

namespace {

constexpr wxByte opacity = 255;

quor::String imageName(DockPosition position) {
    static const std::map<DockPosition, const char*> names{
        {DockLeft, "dock_left"},   {DockTop, "dock_top"},       {DockBottom, "dock_bottom"},
        {DockRight, "dock_right"}, {DockInside, "dock_inside"}, {DockInsert, "dock_insert"},
    };
    const auto found = names.find(position);
    if (found != names.end()) return found->second;
    // DockNone isn't in the map. The exception leaves the DockSite constructor, so no site is made
    // for it.
    throw std::out_of_range(quor::translate("Unable to locate dock button image").toUtf8());
}

} // namespace

DockSite::DockSite(wxWindow* parent, DockComponent& target, DockPosition position)
    : DragOverlay(parent, "DockSite", opacity),
      target(&target),
      position(position),
      image(FindThemedPng(imageName(position))),
      hoverImage(FindThemedPng(imageName(position) + "_hover")) {
    SetSize(size);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { onPaint(); });
}

void DockSite::setHovered(bool on) {
    // std::exchange returns the previous state, so repeated calls with the same value don't
    // repaint the site.
    if (std::exchange(isHovered, on) != on) Refresh();
}

void DockSite::onPaint() {
    wxPaintDC dc(this);
    dc.SetBrush(qwx::systemColour(wxSYS_COLOUR_WINDOW));
    dc.SetPen(qwx::systemColour(isHovered ? wxSYS_COLOUR_HIGHLIGHT : wxSYS_COLOUR_BTNSHADOW));
    dc.DrawRectangle(GetClientSize());
    const auto& shown = isHovered ? hoverImage : image;
    const wxBitmap picture = shown.bitmapAtPercent(qwx::dpiScalePercent(this));
    // Centres the image: one of 24 by 24 in the 28 by 28 site gets a border of 2.
    const wxSize border = (size - picture.GetLogicalSize()) / 2;
    dc.DrawBitmap(picture, border.x, border.y, true);
}
