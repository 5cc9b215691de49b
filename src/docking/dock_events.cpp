/*
 * Defines the events that tell a window about its docked window or offer it a drop; the
 * constructors only store what they get, and copies made by Clone point to the same objects.
 */
#include "docking/dock_events.h"

#include <utility>

wxDEFINE_EVENT(EVT_NOTIFY_DOCKED_WINDOW, NotifyDockedWindowEvent);
wxDEFINE_EVENT(EVT_DOCKED_WINDOW_FLAGS, DockedWindowFlagsEvent);
wxDEFINE_EVENT(EVT_DOCK_INSERT, DockInsertEvent);

NotifyDockedWindowEvent::NotifyDockedWindowEvent(DockedWindow* dockedWindow, DockedWindowInfoPtr info)
    : wxEvent(0, EVT_NOTIFY_DOCKED_WINDOW), host(dockedWindow), tab(std::move(info)) {}

DockedWindowFlagsEvent::DockedWindowFlagsEvent(DockedWindow* dockedWindow)
    : wxEvent(0, EVT_DOCKED_WINDOW_FLAGS), host(dockedWindow) {}

DockInsertEvent::DockInsertEvent(IDragDockSource* source) : wxEvent(0, EVT_DOCK_INSERT), dragged(source) {}
