/*
 * Keeps one picture of a form and redraws the damaged areas of it. The tree of controls becomes a
 * flat list of layers in the window's coordinates; comparing it with the last list, and asking the
 * controls' pictures what changed, gives those areas. The order matters: arranging may make large
 * controls ask for paint, painting may change the tree, and composing comes after both.
 */
#include "composer.h"

#include "application.h"

namespace ui {

TRect Composer::Update(TForm& form)
{
    HandlerScope const running;
    // Painting may place and make other controls; a control that always asks again waits for the next picture.
    Arrange(form);
    // Paint says whether anything asked, so a quiet form ends the loop at once. A control that
    // asks again while painting is painted twice here and then left for the next Update.
    for (int rounds = 2; rounds > 0 && Paint(); rounds--)
        Arrange(form);

    if (TSize const size = form.WindowBounds().Size(); picture_.Size() != size) {
        picture_ = TBitmap(size.width, size.height);
        AddDamage(picture_.Area());
    }
    for (Layer& layer : layers_) {
        layer.opaque = layer.control->ControlStyle.Has(csOpaque);
        // Changes count from the corner of the control's picture. With the layer at (10, 20) and a
        // shown part that begins at (0, 100), a change at (0, 0) lies at (10, 120) in the window.
        AddDamage(layer.control->picture_.TakeChanges().Moved(layer.place + layer.control->shown_part_.TopLeft()) &
            layer.seen);
    }

    TRect changed;
    for (const TRect& area : std::exchange(damage_, {})) {
        Compose(area);
        changed = changed | area;
    }
    return changed;
}

// Most pictures change while all controls stay in their places.
void Composer::Arrange(TForm& form)
{
    // The counter is shared by all controls, so a move in another form also leads to a new list
    // here, which may then show no differences.
    if (std::exchange(arrangement_, TControl::arrangement_) == TControl::arrangement_)
        return;
    Layers now = Visible(form);
    AddDifferences(now);
    layers_ = std::move(now);
}

Composer::Layers Composer::Visible(TForm& form)
{
    TRect const window = form.WindowBounds();
    Layers layers;
    AddForm(layers, form, {nullptr, TPoint() - window.TopLeft(), TRect::At({}, window.Size()), std::nullopt, false});
    return layers;
}

// Its frame lies behind it.
void Composer::AddForm(Layers& layers, TForm& form, const Layer& parent)
{
    if (form.Frame()) {
        Layer around = parent;
        around.place = parent.place + form.Bounds().TopLeft();
        Add(layers, *form.Frame(), around);
    }
    Add(layers, form, parent);
}

void Composer::Add(Layers& layers, TControl& control, const Layer& parent)
{
    Layer layer{
        &control, parent.place + control.bounds_.TopLeft(), {}, parent.shape, control.ControlStyle.Has(csOpaque)};
    layer.seen = TRect::At(layer.place, control.bounds_.Size()) & parent.seen;
    if (layer.seen.Empty())
        return;
    if (control.region_) {
        TRegion const own = control.region_->Moved(layer.place);
        layer.shape = own & (parent.shape ? *parent.shape : TRegion(layer.seen));
    }
    // This may ask for paint, which is why Arrange comes before Paint.
    control.KeepInPicture(layer.seen.Moved(TPoint() - layer.place));
    layers.push_back(layer);
    if (const TWinControl* const windowed = control.Windowed())
        for (TControl* child : windowed->controls_) {
            if (!child->visible_)
                continue;
            if (TForm* const form = child->AsForm())
                AddForm(layers, *form, layer);
            else
                Add(layers, *child, layer);
        }
}

// A control may open a dialog while it paints; the form is then arranged and composed anew meanwhile.
bool Composer::Paint() const
{
    // Painting may delete controls or replace layers_, so the loop below goes by its own list of
    // Refs.
    std::vector<Ref<TControl>> asking;
    for (const Layer& layer : layers_)
        if (layer.control->wants_paint_)
            asking.emplace_back(layer.control);
    for (TControl* control : asking)
        if (control)
            Application().Guard([&] { control->Update(); });
    return !asking.empty();
}

// Where two areas meet, one around both takes their place.
void Composer::AddDamage(TRect area)
{
    if (area.Empty())
        return;
    for (size_t i = 0; i < damage_.size();)
        if ((damage_[i] & area).Empty()) {
            i++;
        } else {
            area = area | damage_[i];
            damage_.erase(damage_.begin() + i);
            // The grown area may now meet one passed before. With 0 to 10 and 20 to 30 kept,
            // adding 5 to 25 grows to 0 to 25, then to 0 to 30.
            i = 0;
        }
    damage_.push_back(area);
}

// What the old and the new list begin and end with alike has stayed in its place.
void Composer::AddDifferences(const Layers& now)
{
    auto const [old_first, new_first] = std::ranges::mismatch(layers_, now);
    auto old_last = layers_.end();
    auto new_last = now.end();
    // From A B C to A X B C, the common beginning is A, the common end is B C, and X alone is
    // damaged.
    while (old_last != old_first && new_last != new_first && *std::prev(old_last) == *std::prev(new_last)) {
        --old_last;
        --new_last;
    }
    std::for_each(old_first, old_last, [&](const Layer& layer) { AddDamage(layer.seen); });
    std::for_each(new_first, new_last, [&](const Layer& layer) { AddDamage(layer.seen); });
}

void Composer::Compose(const TRect& area)
{
    TCanvas canvas(picture_);
    // Layers that are not opaque would otherwise mix with the old picture.
    canvas.Clear(area);
    // Nothing behind the last layer that covers the area is seen.
    auto const covers = [&](const Layer& layer) { return layer.opaque && !layer.shape && (layer.seen & area) == area; };
    auto const covering = std::find_if(layers_.rbegin(), layers_.rend(), covers);
    // The base of a reverse iterator points one past the layer found: for index 3 it is 4, and
    // prev leads back to 3.
    auto layer = covering == layers_.rend() ? layers_.begin() : std::prev(covering.base());
    for (; layer != layers_.end(); ++layer) {
        TRect const seen = layer->seen & area;
        if (seen.Empty())
            continue;
        TPoint const place = layer->place + layer->control->shown_part_.TopLeft();
        auto draw = [&](const TRect& part) {
            canvas.Draw(part.left, part.top, layer->control->picture_, part.Moved(TPoint() - place));
        };
        if (!layer->shape)
            draw(seen);
        else
            for (const TRect& part : layer->shape->Rects())
                draw(part & seen);
    }
}

}
