// Effects, envelopes and volumes: each becomes an element that names the transform, holds its settings and says when it
// acts.

#include "xml_builder.h"

#include "pictoreel/timeline/sources/effect_catalog.h"
#include "platform/base/numbers.h"

#include <algorithm>
#include <cmath>

using namespace TimeLineEditing;
namespace names = vidoshift::names;

namespace {

// A masked effect works on the whole picture; what lies outside the mask is then copied back from this buffer.
constexpr int32_t kPicture = 0;
constexpr int32_t kSavedPicture = 10;
constexpr int32_t kFractionsOfPicture = 3;

// The numbers that masks have in the render description.
struct RenderMaskType {
    MaskType type;
    int32_t number;
};
// A type that is not in this table makes WriteMask return without setting any attribute.
constexpr RenderMaskType kRenderMaskTypes[] = {
    {MaskType::FirstShape, 3}, {MaskType::SecondShape, 5}, {MaskType::Polygon, 7}};

// An envelope's 0.5 is the sound as it is.
constexpr double kPercentOfEnvelope = 200;

// The blank behind each number parts the items, so a list built with this alone ends in a blank.
std::string ListItem(double value)
{
    return base::ToFixed(value, 6) + ' ';
}

}

// Times in a clip's own element count from its begin, so its effects get the span from 0 to the
// duration. Color correction goes into the same container as the video effects and ahead of them.
void XMLBuilder::WriteObjectTransforms(Node element, BaseSourceLineObject& object)
{
    double const duration = object.GetDuration();
    WriteEffectList(element.AddChild(names::InitialVideoTransforms), *object.GetInitialVideoEffects(), 0, duration);
    Node const video = element.AddChild(names::VideoTransforms);
    WriteEffectList(video, *object.GetColorCorrection(), 0, duration);
    WriteEffectList(video, *object.GetVideoEffects(), 0, duration);
    WriteAudioTransforms(element, object);
    // The containers above are added before it is known whether anything goes into them, so the
    // empty ones have to go at the end.
    element.RemoveEmptyNodes();
}

// Times count from the clip's begin.
void XMLBuilder::WriteAudioTransforms(Node element, BaseSourceLineObject& object)
{
    Node const audio = element.AddChild(names::AudioTransforms);
    WriteEffectList(audio, *object.GetAudioEffects(), 0, object.GetDuration());
    // Envelope points count in the source's time divided by the speed. The loop begin in the same
    // measure is taken off to make them count from the clip's begin.
    WriteEnvelope(audio, *object.GetAudioEnvelope(), object.GetDuration(), object.GetLoopBegin(false));
}

// Unlike a clip's own effects, these keep the times of the timeline: each object hands its begin
// and end to its effects. A disabled line is skipped with all its objects.
void XMLBuilder::WriteEffectGroup(Node transforms, EffectLinesGroup& group)
{
    if (!group.IsEnabled())
        return;
    for (int i = 0; i < group.GetLineCount(); i++) {
        EffectLine& line = *group.GetLine(i);
        if (!line.IsEnabled())
            continue;
        for (auto* object = line.GetFirstObject(); object; object = line.GetNextObject(object))
            WriteEffectList(transforms, *object->GetEffects(), object->GetBegin(), object->GetEnd());
    }
}

void XMLBuilder::WriteEffectList(Node transforms, const EffectList& effects, double begin, double end)
{
    for (int i = 0; i < effects.GetCount(); i++) {
        if (effects.GetItem(i)->IsEnabled())
            WriteEffect(transforms, *effects.GetItem(i), begin, end);
    }
}

// An effect's times are fractions of the span it is given. In a span from 2000 to 6000, an effect
// with begin 0.25, fade-in 0.5, fade-out 0.75 and end 1 acts from 3000 to 6000, and both fades
// last 1000.
void XMLBuilder::WriteEffect(Node transforms, const Effect& effect, double begin, double end)
{
    double const duration = end - begin;
    Timing const timing{begin + effect.GetBegin() * duration, begin + effect.GetEnd() * duration,
        (effect.GetFadeIn() - effect.GetBegin()) * duration, (effect.GetEnd() - effect.GetFadeOut()) * duration};
    bool const masked = effect.GetMask()->GetType() != MaskType::None;

    // The picture has to be saved ahead of the effect's element and restored behind it. Both
    // copies get the effect's timing, so that they act just as long as it does.
    if (masked) {
        Node save = transforms.AddChild(names::ImageCopy);
        save.SetAttribute(names::index_from, kPicture);
        save.SetAttribute(names::index_to, kSavedPicture);
        WriteTiming(save, timing);
    }
    Node transform = transforms.AddChild(EffectCatalog::GetElementName(effect.GetId()));
    for (int i = 0; i < effect.GetPropertyCount(); i++) {
        std::string property;
        com::Variant value;
        // A property whose name or value cannot be read is left out, and the others are still
        // written.
        if (effect.GetPropertyName(i, property) && effect.GetPropertyValue(i, value))
            transform.SetAttribute(property, static_cast<const VARIANT&>(value));
    }
    WriteTiming(transform, timing);
    if (masked) {
        Node restore = transforms.AddChild(names::ImageCopy);
        restore.SetAttribute(names::index_from, kSavedPicture);
        restore.SetAttribute(names::index_to, kPicture);
        restore.SetAttribute(names::metric, kFractionsOfPicture);
        WriteMask(restore, *effect.GetMask());
        WriteTiming(restore, timing);
        // Every masked effect saves into this same buffer, so it is cleared before the next one
        // uses it.
        transforms.AddChild(names::ImageClear).SetAttribute(names::index, kSavedPicture);
    }
}

void XMLBuilder::WriteMask(Node copy, const Mask& mask)
{
    auto const render_type = std::ranges::find(kRenderMaskTypes, mask.GetType(), &RenderMaskType::type);
    if (render_type == std::end(kRenderMaskTypes))
        return;
    std::string points;
    // A polygon is a list of x and y in turn, a rectangle is left, top, right and bottom.
    if (mask.GetType() == MaskType::Polygon) {
        for (auto& point : mask.GetPoints())
            points += ListItem(point.x) + ListItem(point.y);
    } else {
        Structures::RECTD const rect = mask.GetRect();
        points = ListItem(rect.left) + ListItem(rect.top) + ListItem(rect.right) + base::ToFixed(rect.bottom, 6);
    }
    copy.SetAttribute(names::mask_type, render_type->number);
    copy.SetAttribute(names::mask_points, points);
}

void XMLBuilder::WriteEnvelope(Node transforms, const Envelope& envelope, double duration, double offset)
{
    if (!envelope.IsEnabled() || envelope.GetCount() < 2)
        return;
    std::string times, values;
    for (int i = 0; i < envelope.GetCount(); i++) {
        // A point before the clip's begin gets a negative time: with an offset of 1500, a point at
        // 1000 is written as -500.
        times += ListItem(envelope.GetPoint(i).time - offset);
        values += ListItem(envelope.GetPoint(i).value * kPercentOfEnvelope);
    }
    Node transform = transforms.AddChild(EffectCatalog::GetElementName(EffectCatalog::kEnvelope));
    transform.SetAttribute(names::TimeArray, times);
    transform.SetAttribute(names::pcAmplifyArray, values);
    transform.SetAttribute(names::SplineType, envelope.GetType() == Envelope::kSpline ? 1 : 0);
    transform.SetAttribute(names::Duration, duration);
    WriteTiming(transform, {0, duration});
}

// At 100 percent no element is needed. Since the logarithm of 0 is not finite, volumes below 1 get
// a fixed -100. A volume of 50 gives 20 * ln(0.5), about -13.86.
void XMLBuilder::WriteVolume(Node transforms, int32_t volume, double duration)
{
    if (volume == 100)
        return;
    Node transform = transforms.AddChild(EffectCatalog::GetElementName(EffectCatalog::kAmplify));
    // No decibels, whatever the name says: the effect takes the natural logarithm.
    transform.SetAttribute(names::dbAmplify, volume < 1 ? -100.0 : 20 * std::log(volume * 0.01));
    WriteTiming(transform, {0, duration});
}

// The fades are lengths and not points in time. Callers that give just begin and end get fades of
// 0 from the defaults of Timing.
void XMLBuilder::WriteTiming(Node transform, const Timing& timing)
{
    Node element = transform.AddChild(names::timeline);
    element.SetAttribute(names::begin, timing.begin);
    element.SetAttribute(names::end, timing.end);
    element.SetAttribute(names::fadein, timing.fadein);
    element.SetAttribute(names::fadeout, timing.fadeout);
}
