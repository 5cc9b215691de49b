/*
 * Provides the screen library tests with two things: a setup whose pages can be saved into a
 * temporary folder, and a source whose entries a test types in itself. LibrarySetup keeps packages
 * and cache in sibling folders, so a scan of the packages doesn't meet cache files. ListedPages
 * needs no files or scans, which leaves sorting, filtering and selection to be tested alone.
 */
#pragma once

#include <wx/image.h>

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "gauges/gauge_model.h"
#include "screens/library/screen_library_source.h"
#include "screens/library/screen_reduction.h"
#include "screens/screen_setup.h"
#include "support/temporary_folder.h"

/// A setup whose pages are saved as packages, in a folder of their own.
struct LibrarySetup : ScreenSetup {
    explicit LibrarySetup(uint16_t displayType = DISPLAY_JW24) : ScreenSetup(displayType) {
        // The handlers are global to the process, while this constructor runs for each test; the
        // check keeps a second PNG handler out.
        if (!wxImage::FindHandler(wxBITMAP_TYPE_PNG)) wxImage::AddHandler(new wxPNGHandler);
        quor::createDirectories(at(""));
    }

    const TemporaryFolder home;

    quor::String at(const std::string& name) const { return (home.path / "screens" / name).string(); }
    quor::String cacheFolder() const { return (home.path / "cache").string(); }

    /// Adds a bar. Pages with bars at different places have different pictures.
    std::shared_ptr<Gauge> addBar(uint16_t id, int x = 10) {
        // The scope lasts until the return, so creating and placing the bar make one undo step.
        const SetupUndoScope step(*setup, "Add bar");
        const wxRect rect(x, 10, 40, 80);
        const std::shared_ptr<Gauge> gauge = page(id).gaugeModel().createGauge(GAUGE_VT_BAR, rect);
        gauge->setRect(rect);
        return gauge;
    }
    quor::String savePackage(const std::string& name, uint16_t id = 1) const {
        makeScreenPackage(*setup, id)->saveAs(at(name));
        return at(name);
    }
    std::string lastStep() const { return history.getText(history.currentIndex()).toUtf8(); }
};

/// Returns the names of all pages, separated by commas.
inline std::string namesOf(const ScreenLibrarySource& source) {
    std::string names;
    for (int row = 0; row < source.count(); ++row)
        names += (row > 0 ? "," : "") + source.getItem(row)->name().toUtf8();
    return names;
}

/// A source with invented pages, which belong to no setup.
class ListedPages final : public ScreenLibrarySource {
  public:
    explicit ListedPages(qwx::CacheContext* cache = nullptr) : ScreenLibrarySource(cache) {}

    struct Page final : ScreenLibraryItem {
        Page(const ScreenLibraryPageInfo& page, const quor::String& file, uint64_t modified)
            : modified(modified) {
            attributes = page;
            path = file;
        }
        uint64_t modifiedTime() const override { return modified; }
        quor::String toolTip() const override { return "About " + name(); }
        // Counts the requests and returns an invalid bitmap, so a test can see which tiles asked
        // for a picture.
        wxBitmap getThumbnail(wxSize) override { return ++requests, wxBitmap(); }
        void assignTo(ScreenPage&) const override {}

        const uint64_t modified;
        int requests = 0;
    };

    void load() override {}
    // Emits nothing. A test that adds pages while a panel or model uses the source must emit
    // changed itself.
    void add(const ScreenLibraryPageInfo& page, const quor::String& file = "a.qvnscreen",
             uint64_t modified = 0) {
        items.push_back(std::make_shared<Page>(page, file, modified));
    }
    using ScreenLibrarySource::items;
};
