#include "kvzskinlinks.h"

#include "kvzmaskedimage.h"
#include "kvzshareimage.h"

#include "platform/ui/control/application.h"
#include "platform/ui/draw/image_list.h"
#include "platform/ui/widgets/label.h"
#include "platform/ui/widgets/shape.h"

namespace disctorch {
namespace {

void Dress(TLabel& label, const TKVZSkinElement& element)
{
    if (int const transparent = element.GetData(0); transparent != -1)
        label.Transparent = transparent != 0;
    TakeColor(label, element, 1);
    TakeFont(label, element, 2);
}

void Dress(TShape& shape, const TKVZSkinElement& element)
{
    shape.PenColor = element.GetColor(0);
    shape.BrushColor = element.GetColor(1);
}

void Dress(TImageList& list, const TKVZSkinElement& element)
{
    const SkinPictures& pictures = element.GetPictures();
    list.Clear();
    if (pictures.Count() == 0)
        return;
    list.SetSize(pictures[0].Width(), pictures[0].Height());
    for (int i = 0; i < pictures.Count(); i++) {
        // See-through is the element's first colour, not the one that leaves out parts of other pictures.
        TBitmap picture(list.Width(), list.Height());
        TCanvas canvas(picture);
        canvas.FillRect(pictures[i].Area(), clFuchsia);
        canvas.Draw(0, 0, pictures[i]);
        if (element.HasColors())
            list.AddMasked(picture, element.GetColor(0));
        else
            list.Add(picture);
    }
}

template <class Image>
    requires requires(Image& image) { image.MaskPicture; }
void Dress(Image& image, const TKVZSkinElement& element)
{
    image.Picture = element.GetPictures()[0];
    if (element.GetPictures().HasMasks())
        image.MaskPicture = element.GetPictures()[1];
}

// False when the component is of another kind, or of one that was made from this and may have a skin of its own.
template <class Kind>
bool DressAs(TComponent* component, const TKVZSkinElement* element)
{
    bool const known = component && typeid(*component) == typeid(Kind);
    if (known && element)
        Dress(static_cast<Kind&>(*component), *element);
    return known;
}

}

bool TKVZSkinLinks::Register(TComponent* component)
{
    bool const known = Apply(component);
    if (known)
        components_.emplace_back(component);
    return known;
}

void TKVZSkinLinks::SkinChanged()
{
    std::erase(components_, nullptr);
    if (!Element())
        return;
    auto const components = components_;
    int progress = 0;
    for (TComponent* component : components) {
        Apply(component);
        progress++;
        Application().Guard([&] { OnRefreshItem(this, progress, static_cast<int>(components.size())); });
    }
}

bool TKVZSkinLinks::Apply(TComponent* component) const
{
    const TKVZSkinElement* element = nullptr;
    if (component && Element()) {
        bool const has_tag = dynamic_cast<TLabel*>(component) || dynamic_cast<TShape*>(component);
        element = SkinContainer()->FindSkinElement(
            has_tag ? component->ClassName() + std::to_string(component->Tag) : component->Name);
    }
    return DressAs<TLabel>(component, element) || DressAs<TShape>(component, element) ||
        DressAs<TImageList>(component, element) || DressAs<TKVZShareImage>(component, element) ||
        DressAs<TKVZMaskedImage>(component, element);
}

}
