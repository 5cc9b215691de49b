#pragma once

#include "framework/base/signal.h"

class wxSizer;
class wxWindow;

namespace qwx {

/// The page of a tab: a window, a sizer, or nothing.
class TabPage {
  public:
    TabPage() = default;
    TabPage(wxWindow* window) : pageWindow(window) {}
    TabPage(wxSizer* sizer) : pageSizer(sizer) {}

    /// The page's window; null for a sizer.
    wxWindow* window() const { return pageWindow; }
    /// The page's sizer; null for a window.
    wxSizer* sizer() const { return pageSizer; }
    bool isEmpty() const { return *this == TabPage(); }

    bool operator==(const TabPage&) const = default;

  private:
    wxWindow* pageWindow = nullptr;
    wxSizer* pageSizer = nullptr;
};

/// A signal about a page, emitted with the page and then with the page's window.
class PageSignal : public quor::GuardedObject {
  public:
    const quor::Signal<TabPage> page;
    const quor::Signal<wxWindow*> window;

    void emit(const TabPage& subject) const;
};

/// A request to do something with a page. `window` is only emitted if nobody is connected to `page`.
class PageRequest {
  public:
    template <class... Args>
    class Request : public quor::Signal<Args...> {
      public:
        bool isHeard() const { return quor::SignalEmission(this->impl).next() != nullptr; }
    };

    const Request<TabPage> page;
    const Request<wxWindow*> window;

    /// Returns false if nobody is connected.
    bool emit(const TabPage& subject) const;
};

} // namespace qwx
