#pragma once

#include <wx/event.h>

#include "docking/docked_window_info.h"

class DockedWindow;
class IDragDockSource;

/// Sent to a window when a docked window has begun to show it.
class NotifyDockedWindowEvent final : public wxEvent {
  public:
    NotifyDockedWindowEvent(DockedWindow* dockedWindow, DockedWindowInfoPtr info);
    wxEvent* Clone() const override { return new NotifyDockedWindowEvent(*this); }

    DockedWindow* dockedWindow() const { return host; }
    const DockedWindowInfoPtr& info() const { return tab; }

  private:
    DockedWindow* host;
    DockedWindowInfoPtr tab;
};

/// Sent to a window when the permissions to drag, resize, close or hide it may have changed.
class DockedWindowFlagsEvent final : public wxEvent {
  public:
    explicit DockedWindowFlagsEvent(DockedWindow* dockedWindow);
    wxEvent* Clone() const override { return new DockedWindowFlagsEvent(*this); }

    DockedWindow* dockedWindow() const { return host; }

  private:
    DockedWindow* host;
};

/// Sent to a window when something is dropped into it. A window that doesn't accept the drop skips the event.
class DockInsertEvent final : public wxEvent {
  public:
    explicit DockInsertEvent(IDragDockSource* source);
    wxEvent* Clone() const override { return new DockInsertEvent(*this); }

    IDragDockSource* source() const { return dragged; }

  private:
    IDragDockSource* dragged;
};

wxDECLARE_EVENT(EVT_NOTIFY_DOCKED_WINDOW, NotifyDockedWindowEvent);
wxDECLARE_EVENT(EVT_DOCKED_WINDOW_FLAGS, DockedWindowFlagsEvent);
wxDECLARE_EVENT(EVT_DOCK_INSERT, DockInsertEvent);
