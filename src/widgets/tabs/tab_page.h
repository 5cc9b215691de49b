#pragma once

#include "framework/base/signal.h"

class wxSizer;
class wxWindow;

namespace qwx {

/// What a tab stands for: a window, a sizer, or nothing.
class TabPage {
  public:
    TabPage() = default;
    TabPage(wxWindow* window) : pageWindow(window) {}
    TabPage(wxSizer* sizer) : pageSizer(sizer) {}

    /// Null for a sizer.
    wxWindow* window() const { return pageWindow; }
    /// Null for a window.
    wxSizer* sizer() const { return pageSizer; }
    bool isEmpty() const { return *this == TabPage(); }

    bool operator==(const TabPage&) const = default;

  private:
    wxWindow* pageWindow = nullptr;
    wxSizer* pageSizer = nullptr;
};

/// Tells something about a page in two ways: as a page, and then as its window, which is null for a sizer.
class PageSignal : public quor::GuardedObject {
  public:
    const quor::Signal<TabPage> page;
    const quor::Signal<wxWindow*> window;

    void emit(const TabPage& subject) const;
};

/// Asks for something to be done with a page. Only one way is used: the second one when nobody listens to the
/// first.
class PageRequest {
  public:
    template <class... Args>
    class Request : public quor::Signal<Args...> {
      public:
        bool isHeard() const { return quor::SignalEmission(this->impl).next() != nullptr; }
    };

    const Request<TabPage> page;
    const Request<wxWindow*> window;

    /// False when nobody listens.
    bool emit(const TabPage& subject) const;
};

} // namespace qwx
