#include "kvzskincontainer.h"

#include "platform/base/files.h"
#include "platform/ui/control/application.h"
#include "platform/ui/control/form.h"
#include "platform/ui/draw/picture_effects.h"

namespace disctorch {
namespace {

template <class Item>
const Item* At(const std::vector<Item>& items, int index)
{
    return index >= 0 && index < static_cast<int>(items.size()) ? &items[index] : nullptr;
}

// Shows a form as it was, ever greyer, as long as this lives. One without a window of its own stays as it is.
class GreyingForm {
public:
    explicit GreyingForm(TForm* form) : form_(form && form->Visible() && form->Window() ? form : nullptr)
    {
        if (form_)
            picture_ = form_->ShownPicture();
    }
    ~GreyingForm()
    {
        if (form_)
            form_->Cover(nullptr);
    }
    GreyingForm(const GreyingForm&) = delete;

    void Show(int percent)
    {
        constexpr int kStep = 5;
        if (!form_ || percent - shown_ <= kStep)
            return;
        shown_ = percent;
        TBitmap const greyed = Greyed(picture_, percent);
        form_->Cover(&greyed);
    }

private:
    Ref<TForm> form_;
    TBitmap picture_;
    int shown_ = -10;
};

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
    for (const Listener& listener : std::exchange(listeners_, {}))
        listener(kSkin);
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
    auto const listeners = listeners_;
    for (const Listener& listener : listeners)
        listener(kTheme);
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

// What a handler throws leaves no form half in the old skin.
void TKVZSkinContainer::NotifyComponents()
{
    GreyingForm greying(GrayscaleChanging ? dynamic_cast<TForm*>(Owner()) : nullptr);
    Application().Guard([this] { OnStartRefreshSkin(this); });
    std::erase_if(listeners_, [](const Listener& listener) { return !listener; });
    auto const listeners = listeners_;
    int const total = static_cast<int>(listeners.size());
    int progress = 0;
    for (const Listener& listener : listeners) {
        Application().Guard([&] { listener(kSkin); });
        greying.Show(++progress * 100 / total);
        Application().Guard([&] { OnRefreshItem(this, progress, total); });
    }
    Application().Guard([this] { OnEndRefreshSkin(this); });
}

}
