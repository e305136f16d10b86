/*
 * Finds the files and folders of an ISO 9660 image by reading the volume descriptor and then the
 * folder lists, through a function that fetches bytes from a given place. Lists still to be gone
 * through wait on a stack, which begins with the root and grows with each new folder. When that
 * function returns too little, there are fewer entries, or none if the descriptor is cut short.
 */
#include "contents.h"

#include <string_view>
#include <vector>

namespace disc {
namespace {

constexpr uint64_t kDescriptor = 16 * kSectorSize;
// In the descriptor of the volume.
constexpr size_t kVolumeSize = 80;
constexpr size_t kRootFolder = 156;

// The lowest byte comes first: 00 08 00 00 gives 2048. The caller sees to it that four bytes are
// there.
uint32_t Number(std::string_view bytes, size_t place)
{
    uint32_t number = 0;
    for (size_t byte = 4; byte > 0; byte--)
        number = number << 8 | static_cast<unsigned char>(bytes[place + byte - 1]);
    return number;
}

// The entry of a file or folder in the list of the folder that holds it.
class Entry {
public:
    static constexpr size_t kLeastSize = 34;

    explicit Entry(std::string_view bytes) : bytes_(bytes) { }

    uint32_t FirstSector() const { return Number(bytes_, 2); }
    uint32_t Size() const { return Number(bytes_, 10); }
    bool IsFolder() const { return bytes_[25] & 2; }
    // Every folder lists itself and the one above.
    bool IsItselfOrAbove() const { return bytes_[32] == 1 && static_cast<unsigned char>(bytes_[33]) <= 1; }

    // Without the version.
    std::string Name() const
    {
        std::string_view const name = bytes_.substr(33, static_cast<unsigned char>(bytes_[32]));
        return std::string(name.substr(0, name.find(';')));
    }

private:
    // Only a view, so the list has to outlive its entries.
    std::string_view bytes_;
};

// None of them crosses the end of a sector.
std::vector<Entry> EntriesIn(std::string_view list)
{
    std::vector<Entry> entries;
    for (size_t at = 0; at + Entry::kLeastSize <= list.size();) {
        size_t const size = static_cast<unsigned char>(list[at]);
        if (size < Entry::kLeastSize) {
            // A length too small for an entry means that the rest of the sector is unused: from
            // 2010 it goes on at 2048. This moves forward even from the start of a sector.
            at += kSectorSize - at % kSectorSize;
            continue;
        }
        entries.emplace_back(list.substr(at));
        at += size;
    }
    return entries;
}

}

Contents ReadContents(const std::function<std::string(uint64_t place, size_t size)>& read)
{
    Contents contents;
    std::string const descriptor = read(kDescriptor, kSectorSize);
    if (descriptor.size() < size_t(kSectorSize))
        return contents;
    contents.sectors = static_cast<int32_t>(Number(descriptor, kVolumeSize));

    struct List {
        std::string folder;
        std::string entries;
    };
    std::vector<List> lists;
    // The place needs 64 bits, for sector 2097152 already begins at 4 GiB.
    auto const open = [&](const std::string& path, const Entry& folder) {
        lists.push_back({path, read(uint64_t(folder.FirstSector()) * kSectorSize, folder.Size())});
    };
    open("", Entry(std::string_view(descriptor).substr(kRootFolder)));
    while (!lists.empty()) {
        // Moved out of the vector, because open adds to it while the entries still look into this
        // list.
        List const list = std::move(lists.back());
        lists.pop_back();
        for (auto& entry : EntriesIn(list.entries)) {
            if (entry.IsItselfOrAbove())
                continue;
            std::string const path = list.folder + "/" + entry.Name();
            // Long files have several entries.
            bool const is_new = contents.entries.emplace(path, entry.FirstSector()).second;
            if (entry.IsFolder() && is_new)
                open(path, entry);
        }
    }
    return contents;
}

}
