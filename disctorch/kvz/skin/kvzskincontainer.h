#pragma once

#include "kivthememanager.h"
#include "pictures.h"
#include "skin_file.h"

#include <array>
#include <map>

namespace disctorch {

// What a skin holds for one kind of control. Indices that it lacks give the values named here.
class TKVZSkinElement {
public:
    static constexpr int kNoData = -0x7FFFFFFF;

    explicit TKVZSkinElement(KvzSkinRecord record);

    const std::string& Name() const { return record_.name; }
    TColor GetColor(int index) const; // clFuchsia
    bool HasColors() const { return !record_.colors.empty(); }
    int GetData(int index) const; // kNoData
    int GetShift(int index) const; // a number that moves something: 0 when it is absurd
    const TFont* GetFont(int index) const; // nothing
    const TKVZSkinElement* GetLink(int index) const; // nothing
    const SkinPictures& GetPictures() const { return pictures_; }

private:
    friend class TKVZSkinContainer;
    KvzSkinRecord record_;
    SkinPictures pictures_;
    std::vector<const TKVZSkinElement*> links_;
};

using TRefreshItemEvent = Closure<void(TComponent* sender, int progress, int progress_max)>;

// The skin of a form's controls, from one file. Without a file, or with a damaged one, controls draw themselves.
class TKVZSkinContainer : public TComponent {
public:
    using TComponent::TComponent;
    ~TKVZSkinContainer() override;

    const std::string& Path() const { return path_; }
    void SetPath(const std::string& path);
    // Files of other products are refused, unless it is -1.
    int ProductID() const { return product_; }
    void SetProductID(int product);
    bool IsValid(const std::string& path) const;
    bool GetValid() const { return valid_; }
    // Reads the file again.
    void Refresh();
    // A skin that a program carries.
    void Load(std::string_view file);

    ZERIVozezAdaruri* ThemeManager() const { return theme_manager_; }
    void SetThemeManager(ZERIVozezAdaruri* manager);
    bool UseTheme() const { return use_theme_; }
    void SetUseTheme(bool use);

    // The form that owns the container fades to grey while its controls change, for no longer than that takes.
    bool GrayscaleChanging = false;

    // For what has no element of its own; a skin brings them as the colours of "TKVZSkinDefines".
    std::array<TColor, 16> DefaultColors{clBtnFace, clWindow, clBtnShadow, clBtnText, clBtnFace, clWindow, cl3DDkShadow,
        clBtnText, clBtnFace, clWindow, cl3DDkShadow, clBtnText, clBtnFace, clWindow, clBtnShadow, clBtnText};

    // Valid until the skin changes; nothing when the skin has none of that name.
    const TKVZSkinElement* FindSkinElement(std::string_view name) const;
    int GetCount() const { return static_cast<int>(elements_.size()); }
    const TKVZSkinElement* GetSkinElement(int index) const; // in the order of their names

    // Told in the order of registering. When the container goes, there is another skin: none.
    enum Change { kSkin, kTheme };
    using Listener = Closure<void(Change)>;
    void RegisterComponent(Listener listener) { listeners_.push_back(std::move(listener)); }
    void UnregisterComponent(const Listener& listener) { std::erase(listeners_, listener); }
    int GetRefreshingCount() const { return std::ranges::count_if(listeners_, &Listener::operator bool); }

    TNotifyEvent OnStartRefreshSkin, OnEndRefreshSkin;
    TRefreshItemEvent OnRefreshItem;

protected:
    void Leave() override;

private:
    using Elements = std::map<std::string, TKVZSkinElement, std::less<>>;
    std::optional<KvzSkinFile> Read(std::string_view file) const;
    static Elements MakeElements(KvzSkinFile file);
    void NotifyComponents();
    void ThemeChanged();

    std::string path_;
    int product_ = -1;
    bool valid_ = false;
    Elements elements_;
    Ref<ZERIVozezAdaruri> theme_manager_;
    bool use_theme_ = false;
    std::vector<Listener> listeners_;
};

}
