#include "kvzskincontainer.h"

#include "platform/base/files.h"

namespace disctorch {
namespace {

template <class Item>
const Item* At(const std::vector<Item>& items, int index)
{
    return index >= 0 && index < static_cast<int>(items.size()) ? &items[index] : nullptr;
}

}

TKVZSkinElement::TKVZSkinElement(KvzSkinRecord record)
    : record_(std::move(record))
    , pictures_(record_.bitmap, record_.places, record_.has_masks)
{
    record_.bitmap = {};
}

TColor TKVZSkinElement::GetColor(int index) const
{
    const TColor* color = At(record_.colors, index);
    return color ? *color : clFuchsia;
}

int TKVZSkinElement::GetData(int index) const
{
    const int32_t* number = At(record_.data, index);
    return number ? *number : kNoData;
}

int TKVZSkinElement::GetShift(int index) const
{
    constexpr int kFarthest = 1000;
    int const shift = GetData(index);
    return shift >= -kFarthest && shift <= kFarthest ? shift : 0;
}

const TFont* TKVZSkinElement::GetFont(int index) const
{
    return At(record_.fonts, index);
}

const TKVZSkinElement* TKVZSkinElement::GetLink(int index) const
{
    auto* link = At(links_, index);
    return link ? *link : nullptr;
}

TKVZSkinContainer::~TKVZSkinContainer()
{
    TKVZSkinContainer::Leave();
}

void TKVZSkinContainer::Leave()
{
    auto const elements = std::exchange(elements_, {});
    theme_manager_ = nullptr;
    for (const Control& control : std::exchange(controls_, {}))
        control();
    TComponent::Leave();
}

void TKVZSkinContainer::SetPath(const std::string& path)
{
    if (std::exchange(path_, path) != path)
        Refresh();
}

void TKVZSkinContainer::SetProductID(int product)
{
    if (std::exchange(product_, product) != product)
        Refresh();
}

void TKVZSkinContainer::SetThemeManager(ZERIVozezAdaruri* manager)
{
    if (manager == ThemeManager())
        return;
    theme_manager_ = manager;
    ThemeChanged();
}

void TKVZSkinContainer::SetUseTheme(bool use)
{
    if (std::exchange(use_theme_, use) != use)
        ThemeChanged();
}

void TKVZSkinContainer::ThemeChanged()
{
    auto const controls = controls_;
    for (const Control& control : controls)
        control();
}

const TKVZSkinElement* TKVZSkinContainer::FindSkinElement(std::string_view name) const
{
    auto const found = elements_.find(name);
    return found == elements_.end() ? nullptr : &found->second;
}

const TKVZSkinElement* TKVZSkinContainer::GetSkinElement(int index) const
{
    return index >= 0 && index < GetCount() ? &std::next(elements_.begin(), index)->second : nullptr;
}

std::optional<KvzSkinFile> TKVZSkinContainer::Read(std::string_view bytes) const
{
    auto file = KvzSkinFile::Read(bytes);
    return file && (product_ == -1 || product_ == file->product) ? std::move(file) : std::nullopt;
}

bool TKVZSkinContainer::IsValid(const std::string& path) const
{
    return Read(base::ReadFile(path).value_or("")).has_value();
}

TKVZSkinContainer::Elements TKVZSkinContainer::MakeElements(KvzSkinFile file)
{
    Elements elements;
    for (KvzSkinRecord& record : file.records)
        if (!elements.contains(record.name)) {
            std::string const name = record.name;
            elements.emplace(name, std::move(record));
        }
    auto const find = [&](const std::string& name) {
        auto const found = elements.find(name);
        return found == elements.end() ? nullptr : &found->second;
    };
    for (auto& [name, element] : elements)
        for (const auto& [wanted, fallback] : element.record_.links) {
            const TKVZSkinElement* const link = find(wanted);
            element.links_.push_back(link ? link : find(fallback));
        }
    return elements;
}

void TKVZSkinContainer::Refresh()
{
    Load(base::ReadFile(path_).value_or(""));
}

void TKVZSkinContainer::Load(std::string_view bytes)
{
    auto file = Read(bytes);
    valid_ = file.has_value();
    // The old elements stay until no control looks at them any more.
    auto const old = std::exchange(elements_, file ? MakeElements(std::move(*file)) : Elements());
    if (auto* defines = FindSkinElement("TKVZSkinDefines"))
        for (size_t i = 0; i < std::min(DefaultColors.size(), defines->record_.colors.size()); i++)
            DefaultColors[i] = defines->record_.colors[i];
    NotifyComponents();
}

void TKVZSkinContainer::NotifyComponents()
{
    OnStartRefreshSkin(this);
    std::erase_if(controls_, [](const Control& control) { return !control; });
    auto const controls = controls_;
    int progress = 0;
    for (const Control& control : controls) {
        control();
        OnRefreshItem(this, ++progress, static_cast<int>(controls.size()));
    }
    OnEndRefreshSkin(this);
}

}
