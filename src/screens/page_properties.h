#pragma once

#include <functional>

class Properties;
class ScreenPage;
class Setup;
class wxWindow;

/// Adds all rows of a page, which expire with it.
void definePageProperties(Properties& set, ScreenPage& page);

/// What makes a display show its "Alarm Screen" or its "On Change Screen". Each of the two pages has a row
/// whose editor is a whole panel, which changes the setup in undo steps of its own.
enum class PageTriggers { Alarm, OnChange };
using PageTriggerEditorMaker = std::function<wxWindow*(wxWindow* parent, Setup& setup)>;

/// Called at program start by the feature that has the editor.
void setPageTriggerEditor(PageTriggers kind, PageTriggerEditorMaker make);
