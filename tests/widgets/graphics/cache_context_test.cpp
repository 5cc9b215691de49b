#include "widgets/graphics/cache_context.h"

#include <wx/image.h>

#include "support/temporary_folder.h"
#include "support/ui_thread.h"

using qwx::CacheContext;

namespace {

wxImage makeImage(int width) {
    wxImage image(width, 8);
    image.SetRGB(wxRect(0, 0, width, 8), 200, 100, 50);
    return image;
}

class CacheContextTest : public UiThread, protected qwx::CacheContextListener {
  protected:
    CacheContextTest() {
        if (!wxImage::FindHandler(wxBITMAP_TYPE_PNG)) wxImage::AddHandler(new wxPNGHandler);
        cache.addListener(this);
    }

    void cacheUpdateBegin() override { events += '('; }
    void cacheUpdateEnd() override { events += ')'; }

    void load(const std::string& key, char name) {
        cache.postLoad(key, std::string(1, name), &owner,
                       [this, name](const wxBitmap& bitmap) { events += bitmap.IsOk() ? name : '?'; });
    }

    const TemporaryFolder folder;
    CacheContext cache{quor::String(folder.path.string() + "/cache")};
    quor::RefCountedGuardedObject owner;
    std::string events;
};

} // namespace

TEST_F(CacheContextTest, PicturesComeBackFromDisk) {
    const std::string key = cache.storeImage(makeImage(20));
    EXPECT_EQ(cache.storeImage(makeImage(20)), key) << "equal pictures are kept once";
    EXPECT_EQ(cache.loadBitmap(key).GetWidth(), 20);

    load(key, 'a');
    load("0123456789012345678901234567890123456789", 'b');
    ASSERT_TRUE(runUntil([&] { return events.size() >= 4 && events.back() == ')'; }));
    EXPECT_NE(events.find('a'), std::string::npos) << events;
    EXPECT_NE(events.find('?'), std::string::npos) << events;
    EXPECT_EQ(events.front(), '(');

    const int before = cache.generation();
    cache.clear();
    EXPECT_FALSE(cache.loadBitmap(key).IsOk());
    EXPECT_NE(cache.generation(), before);
}

TEST_F(CacheContextTest, NobodyIsToldWhoIsGone) {
    auto briefOwner = std::make_unique<quor::RefCountedGuardedObject>();
    cache.postLoad("ab", "", briefOwner.get(), [&](const wxBitmap&) { events += 'x'; });
    briefOwner.reset();
    load("ab", 'a');
    ASSERT_TRUE(runUntil([&] { return events.find('?') != std::string::npos && !cache.isBusy(); }));
    EXPECT_EQ(events.find('x'), std::string::npos);
}
