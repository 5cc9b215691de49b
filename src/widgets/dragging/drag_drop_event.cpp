#include "widgets/dragging/drag_drop_event.h"

#include <algorithm>
#include <vector>

#include <wx/dataobj.h>
#include <wx/window.h>

#include "widgets/dragging/drag_overlay.h"

namespace qwx {

wxDEFINE_EVENT(EVT_DRAG_OVER, DragDropEvent);
wxDEFINE_EVENT(EVT_DRAG_DROP, DragDropEvent);
wxDEFINE_EVENT(EVT_DRAG_ENTER, DragDropEvent);
wxDEFINE_EVENT(EVT_DRAG_LEAVE, DragDropEvent);

namespace {

std::vector<wxDataFormat> formatsOf(const wxDataObject& data, wxDataObject::Direction direction) {
    std::vector<wxDataFormat> formats(data.GetFormatCount(direction));
    data.GetAllFormats(formats.data(), direction);
    return formats;
}

bool contains(const std::vector<wxDataFormat>& formats, const wxDataFormat& format) {
    return std::ranges::find(formats, format) != formats.end();
}

wxDataFormat commonFormat(const wxDataObject& from, const wxDataObject& to) {
    const auto offered = formatsOf(from, wxDataObject::Get);
    const auto preferred = to.GetPreferredFormat(wxDataObject::Set);
    if (contains(offered, preferred)) return preferred;
    const auto accepted = formatsOf(to, wxDataObject::Set);
    const auto found =
        std::ranges::find_if(offered, [&](const auto& format) { return contains(accepted, format); });
    return found == offered.end() ? wxDataFormat(wxDF_INVALID) : *found;
}

wxDragResult sendAt(wxEventType type, const DragInfo& info, const wxPoint& position) {
    auto* window = findWindowBelowDrag(position);
    return window ? sendDragDropEvent(type, info, window) : wxDragNone;
}

} // namespace

wxDataObject* DragDropEvent::dataObject() const {
    return drag->source ? drag->source->dataObject() : nullptr;
}

quor::String DragDropEvent::text() const {
    const auto* data = dataObject();
    if (!data || !(data->IsSupported(wxDF_TEXT) || data->IsSupported(wxDF_UNICODETEXT))) return {};
    wxTextDataObject text;
    return transferData(*data, text) ? quor::String(text.GetText()) : quor::String();
}

wxDragResult sendDragDropEvent(wxEventType type, const DragInfo& info, wxWindow* window) {
    DragDropEvent event(type, info);
    window->GetEventHandler()->ProcessEvent(event);
    return event.result();
}

wxDragResult sendDragOverAt(const DragInfo& info, const wxPoint& position) {
    return sendAt(EVT_DRAG_OVER, info, position);
}

wxDragResult sendDropAt(const DragInfo& info, const wxPoint& position) {
    return sendAt(EVT_DRAG_DROP, info, position);
}

bool transferData(const wxDataObject& from, wxDataObject& to) {
    const auto format = commonFormat(from, to);
    if (format == wxDF_INVALID) return false;
    std::vector<char> bytes(from.GetDataSize(format));
    return from.GetDataHere(format, bytes.data()) && to.SetData(format, bytes.size(), bytes.data());
}

} // namespace qwx
