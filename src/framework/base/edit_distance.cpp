#include "framework/base/edit_distance.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace quor {

int editDistance(std::wstring_view from, std::wstring_view to) {
    // The distances between the part of `from` that was read so far and each beginning of `to`.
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
