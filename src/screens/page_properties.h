#pragma once

#include <functional>

class Properties;
class ScreenPage;
class Setup;
class wxWindow;

/// Adds all properties of a page to a set. They expire when the page is destroyed.
void definePageProperties(Properties& set, ScreenPage& page);

/// The triggers that make a display show its "Alarm Screen" or its "On Change Screen". Each of the two pages
/// has a property for its triggers, with a whole panel as its editor.
enum class PageTriggers { Alarm, OnChange };
using PageTriggerEditorMaker = std::function<wxWindow*(wxWindow* parent, Setup& setup)>;

/// Sets the editor for a kind of triggers. Called at program start.
void setPageTriggerEditor(PageTriggers kind, PageTriggerEditorMaker make);
