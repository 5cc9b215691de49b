#include "widgets/graphics/bitmap_cache.h"

#include "framework/base/exception.h"
#include "support/ui_thread.h"

using qwx::BitmapCache;

namespace {

class BitmapCacheTest : public UiThread {};

} // namespace

TEST_F(BitmapCacheTest, ForgetsWhatWasUsedLeastRecently) {
    const wxBitmap bitmap(10, 10, 32); // 400 bytes
    BitmapCache cache(1000);
    cache.store("a", bitmap);
    cache.store("b", bitmap);
    cache.store("b", bitmap);
    EXPECT_TRUE(cache.find("a").IsOk());
    cache.store("c", bitmap);
    EXPECT_TRUE(cache.find("a").IsOk());
    EXPECT_FALSE(cache.find("b").IsOk());
    EXPECT_TRUE(cache.find("c").IsOk());

    cache.store("large", wxBitmap(100, 100, 32));
    for (const char* key : {"a", "c", "large", ""}) EXPECT_FALSE(cache.find(key).IsOk()) << key;
    EXPECT_THROW(cache.store("", bitmap), quor::InternalException);
}
