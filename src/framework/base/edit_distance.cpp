#include "framework/base/edit_distance.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace quor {

int editDistance(std::wstring_view from, std::wstring_view to) {
    // The distances from the characters that were read so far to each beginning of the other text.
    std::vector<int> distances(to.size() + 1);
    std::iota(distances.begin(), distances.end(), 0);
    for (const wchar_t character : from) {
        int before = distances[0]++;
        for (std::size_t length = 1; length <= to.size(); ++length) {
            const int replaced = before + (character != to[length - 1]);
            before = distances[length];
            distances[length] = std::min({replaced, before + 1, distances[length - 1] + 1});
        }
    }
    return distances.back();
}

} // namespace quor
