/*
 * Times a chain of models that filters invented screens by tag and sorts them by name, and sets a
 * plain stable sort of the names beside it. InventedPages makes its items once; its load only
 * announces a change, which sends the proxies through their work again. The chain runs from the
 * library's model through the hiding proxy to the sorting proxy.
 */
#include <algorithm>
#include <random>

#include <benchmark/benchmark.h>

#include "framework/models/model_proxy_hide.h"
#include "screens/library/screen_library_filter.h"
#include "screens/library/screen_library_model.h"
#include "screens/library/screen_library_sort_proxy.h"

// With more tiles, filtering and sorting them should slow down like only sorting their names.

namespace {

class InventedPages final : public ScreenLibrarySource {
  public:
    explicit InventedPages(int count) : ScreenLibrarySource(nullptr) {
        // Has the default seed, so each run gets the same names in the same shuffled order.
        std::mt19937 random;
        for (int index = 0; index < count; ++index) items.push_back(std::make_shared<Page>(random()));
    }
    void load() override { changed.emit(); }

  private:
    struct Page final : ScreenLibraryItem {
        explicit Page(unsigned number) {
            // About nine pages in ten get the tag Rain, which the filter below asks for.
            const std::string text = std::to_string(number);
            attributes = {
                .imageHash = text, .name = "Screen " + text, .tags = number % 10 ? "Race;Rain" : "Pit"};
            path = text + ".qvnscreen";
        }
        quor::String toolTip() const override { return {}; }
        wxBitmap getThumbnail(wxSize) override { return {}; }
        void assignTo(ScreenPage&) const override {}
    };
};

void filterAndSortTiles(benchmark::State& state) {
    ScreenLibraryModel model(std::make_shared<InventedPages>(state.range(0)));
    const ScreenLibraryFilter filter{true, true, true, {.enabled = true, .tags = {"Rain"}}};
    quor::ModelProxyHide filtered;
    // The function refers to the filter and the model, so both are declared before the proxy and
    // outlive it.
    filtered.setHideFunction([&](quor::Model*, int row) { return filter.hides(model, row); });
    filtered.setSourceModel(&model);
    ScreenLibrarySortProxy sorted(model);
    sorted.setSourceModel(&filtered);
    sorted.setOrder(ScreenLibrarySortMode::NameAsc);
    for (auto _ : state) {
        model.source().load();
        // Asks for the first row inside the loop, so that the sorting counts even if a proxy puts
        // it off until needed.
        benchmark::DoNotOptimize(sorted.rootIndexAt(0, 0));
    }
}

void referenceStableSortOfNames(benchmark::State& state) {
    const InventedPages pages(state.range(0));
    std::vector<quor::String> names;
    for (int row = 0; row < pages.count(); ++row) names.push_back(pages.getItem(row)->name());
    for (auto _ : state) {
        // Starts from the unsorted names each time, since sorting a sorted list again would be
        // quicker. The copying is timed too.
        std::vector<quor::String> sorted = names;
        std::stable_sort(sorted.begin(), sorted.end(),
                         [](const auto& left, const auto& right) { return left.CmpNoCase(right) < 0; });
        benchmark::DoNotOptimize(sorted);
    }
}

} // namespace

BENCHMARK(filterAndSortTiles)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(referenceStableSortOfNames)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
