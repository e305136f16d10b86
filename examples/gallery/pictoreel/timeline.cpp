// An album and its timeline: what the mouse changes on the tracks is changed in the album, whose project text stands
// below. Lines that the last change wrote are marked.

#include "pictoreel/controls/timeline/timeline.h"
#include "common/skin/palette/palette.h"
#include "pictoreel/timeline/timeline.h"
#include "ui/skinned.h"

#include <set>

namespace gallery {
namespace {

using namespace pictoreel;
namespace album = TimeLineEditing;

constexpr int kTextEffect = 513;

// Lists chosen tags of the project text, one to a line, and marks those that were not there at the
// last Show. The two vectors always have the same length, as Paint reads them with one index.
class ProjectText : public TGraphicControl {
public:
    using TGraphicControl::TGraphicControl;

    void Show(const std::string& xml)
    {
        std::vector<std::string> lines;
        // Cuts the text from each '<' to the next '>' and goes on from there, so each tag has to
        // be closed.
        for (size_t begin = 0; (begin = xml.find('<', begin)) != std::string::npos;) {
            size_t const end = xml.find('>', begin) + 1;
            std::string const tag = xml.substr(begin, end - begin);
            // The space belongs to the test: it keeps out longer names that begin alike, and
            // closing tags never match.
            for (auto* shown : {"<Object ", "<Source ", "<Effect ", "<Point ", "<Marker "})
                if (tag.starts_with(shown))
                    lines.push_back(tag);
            begin = end;
        }
        // Lines are compared by their text, not their position, so one that only moved is not
        // marked. On the first call there is nothing to compare with, and nothing is marked.
        std::multiset<std::string> const old(lines_.begin(), lines_.end());
        changed_.clear();
        for (auto& line : lines)
            changed_.push_back(!old.empty() && !old.contains(line));
        lines_ = std::move(lines);
        Invalidate();
    }

protected:
    void Paint() override
    {
        constexpr int kLineHeight = 14, kColumns = 2;
        canvas_.Font = Font;
        int const rows = std::max(Height() / kLineHeight, 1);
        for (size_t i = 0; i < lines_.size(); i++) {
            int const column = static_cast<int>(i) / rows, row = static_cast<int>(i) % rows;
            TRect const place =
                TRect::At({column * Width() / kColumns, row * kLineHeight}, {Width() / kColumns - 8, kLineHeight});
            if (changed_[i])
                canvas_.FillRect(place, Hex(0xfde9c8));
            canvas_.TextRect(place, lines_[i]);
        }
    }

private:
    std::vector<std::string> lines_;
    std::vector<bool> changed_;
};

// The binding of an album and its timeline: a clip's tag is its object, a track's its line.
class AlbumEditor : public TComponent {
public:
    AlbumEditor(TKIVTimeLine3& timeline, ProjectText& text) : TComponent(&timeline), timeline_(timeline), text_(&text)
    {
        // Set before the album gets its first objects.
        album_.SetTimeBinding(false); // each track for itself
        MakeAlbum();
        // The handlers come after MakeAlbum, so what is built there does not come back as changes
        // by the user.
        timeline.OnSelectionChange = {this, &AlbumEditor::ClipChanged};
        timeline.OnMoveSelDrag = {this, &AlbumEditor::ClipMoves};
        timeline.OnEndSelDrag = {this, &AlbumEditor::ClipMoved};
        timeline.OnAddEnvelopePoint = {this, &AlbumEditor::CurveChanged};
        timeline.OnChangeEnvelopePoint = {this, &AlbumEditor::CurveChanged};
        timeline.OnDeleteEnvelopePoint = {this, &AlbumEditor::CurveLosesPoint};
        timeline.Scale()->OnMarkerPosChange = {this, &AlbumEditor::MarkerMoved};
        ShowAlbum();
    }

private:
    static album::BaseLineObject* ObjectOf(const TKIVSelection3& clip)
    {
        // Valid for each clip made by AddClip, which sets the tag. The tag does not own the
        // object; the album does.
        return reinterpret_cast<album::BaseLineObject*>(clip.Tag);
    }
    static album::BaseLine* LineOf(const TKIVLine3& track) { return reinterpret_cast<album::BaseLine*>(track.Tag); }

    void MakeAlbum()
    {
        TKIVMarkers3& markers = timeline_.Scale()->Markers;
        for (double time : {7000, 21'000})
            markers.AddMarker(time)->SetFullDraw(true);
        markers[0]->SetCaption("Lunch");
        // No handler is connected yet, so the album is told by hand.
        TakeMarkers();

        TKIVLineGroup3* const pictures = timeline_.AddGroup();
        pictures->SetCaption("Slideshow");
        TKIVLine3* const photos = AddTrack(pictures, "Photos", *album_.GetSourceLine());
        for (auto* name : {"1-morning", "2-summit", "3-valley", "4-evening", "5-night"}) {
            auto photo = std::make_unique<album::SourceLineObject>(
                album::ImageSource::Create("samples/" + std::string(name) + ".jpg", 1600, 1200));
            photo->SetEnd(8000);
            // Skips the digit and the dash: "1-morning" is captioned "morning".
            TKIVSelection3* const clip = AddClip(*photos, std::move(photo), name + 2, clPictures);
            clip->SetFadeEnabled(false);
            // Each photo lasts 8000 and starts 1000 before the end of the one before: 0, 7000,
            // 14,000, 21,000 and 28,000. The first has none to overlap.
            if (clip->Index() > 0)
                ObjectOf(*clip)->MoveBy(-1000); // the transition
        }
        TKIVLine3* const texts = AddTrack(pictures, "Texts", *album_.GetTextGroup()->AddLine());
        AddText(*texts, "Day one", 3000, 9000);
        AddText(*texts, "In the mountains", 17'000, 27'000);

        TKIVLine3* const music = AddTrack(nullptr, "Music", *album_.GetMixGroup()->AddLine());
        auto song = std::make_unique<album::MixLineObject>(album::AudioSource::Create("samples/tune.ogg", 0, 60'000));
        song->SetEnd(30'000);
        TKIVSelection3* const clip = AddClip(*music, std::move(song), "tune.ogg", clSound);
        clip->SetFadeEnabled(false);
        // The other clips get their times from ShowAlbum. This one needs its length earlier, as
        // the points of the curve are added right below.
        clip->SetPos(0, 30'000);
        TKIVEnvelope3* const loudness = clip->AddEnvelope(etPolyline, 0.1, 0.1);
        loudness->AddPoint(3000, 0.6);
        loudness->AddPoint(26'000, 0.6);
        TakeCurve(*clip, *loudness);
    }

    TKIVLine3* AddTrack(TKIVLineGroup3* group, std::string name, album::BaseLine& line)
    {
        TKIVLine3* const track = timeline_.AddLine(group);
        track->SetCaption(std::move(name));
        // The way back from the track to its line in the album, read by LineOf.
        track->Tag = reinterpret_cast<intptr_t>(&line);
        return track;
    }

    TKIVSelection3* AddClip(
        TKIVLine3& track, std::unique_ptr<album::BaseLineObject> object, std::string name, TKIVClipLook look)
    {
        TKIVSelection3* const clip = track.AddSelection();
        // The address has to be taken before the object is moved into the line below. It stays the
        // same when the line becomes the owner.
        clip->Tag = reinterpret_cast<intptr_t>(object.get());
        clip->SetCaption(std::move(name));
        clip->SetLook(look);
        // Indexed by the look, so the names have to stand in the order of its values, one for
        // each.
        constexpr const char* kSections[] = {"KIVSelection", "KIVTextSelection", "KIVAudioSelection"};
        clip->SetSkinName(kSections[look]);
        LineOf(track)->AppendObject(std::move(object));
        return clip;
    }

    void AddText(TKIVLine3& track, std::string text, double begin, double end)
    {
        auto object = std::make_unique<album::EffectLineObject>();
        // ShowAlbum and ClipChanged read effect 0 of each text without asking, so an object needs
        // its effect before it becomes a clip.
        album::Effect* const effect = object->GetEffects()->Add();
        effect->SetId(kTextEffect);
        // Fractions of the length: the fade in ends at 0.1, and the fade out starts at 0.9. For a
        // text of 6000 that is 600 on either side.
        effect->SetFades(0.1, 0.9);
        object->SetEnd(end - begin);
        TKIVSelection3* const clip = AddClip(track, std::move(object), std::move(text), clTexts);
        // The line has chosen a place for the object when it was appended. MoveBy takes a
        // distance, so the difference brings it to the time wanted.
        ObjectOf(*clip)->MoveBy(begin - ObjectOf(*clip)->GetBegin());
    }

    // One change in the album may move much else.
    void ShowAlbum()
    {
        // Reads every clip back from its object, not just the one that was changed, and then shows
        // the project text anew.
        for (int i = 0; i < timeline_.GetLineCount(); i++)
            for (TKIVSelection3* clip : timeline_.GetLines(i)->Selections()) {
                album::BaseLineObject& object = *ObjectOf(*clip);
                // Comes before the fades, which are worked out from the new length.
                clip->SetTimes({object.GetBegin(), object.GetEnd(), 0, 0});
                if (auto* const text = dynamic_cast<album::EffectLineObject*>(&object)) {
                    album::Effect const& effect = *text->GetEffects()->GetItem(0);
                    // The timeline counts fades as times from either end, the album as fractions
                    // from the start. With a length of 6000, 0.1 and 0.9 both become 600.
                    clip->SetFadeIn(effect.GetFadeIn() * clip->Length());
                    clip->SetFadeOut((1 - effect.GetFadeOut()) * clip->Length());
                }
            }
        XML::XMLDocumentWrapper document;
        std::string text;
        album_.Save(document.CreateRoot("TimeLine"));
        document.GetXml(text);
        if (text_)
            text_->Show(text);
    }

    void ClipChanged(TComponent*, TKIVTLSelChanging, TKIVLine3*, TKIVSelection3* clip, double start, double end,
        double fade_in, double fade_out)
    {
        album::BaseLineObject& object = *ObjectOf(*clip);
        // Sets only what differs. The end is compared after the start has been set, so it is put
        // right even if the new start has moved it.
        if (start != object.GetBegin())
            object.SetBegin(start);
        if (end != object.GetEnd())
            object.SetEnd(end);
        // The reverse of the sum in ShowAlbum: fades of 600 in a clip of 6000 become 0.1 and 0.9.
        // The clip must not be empty, as its length divides.
        if (auto* const text = dynamic_cast<album::EffectLineObject*>(&object))
            text->GetEffects()->GetItem(0)->SetFades(fade_in / (end - start), 1 - fade_out / (end - start));
        ShowAlbum();
    }

    // Shows the clip where the album will put it.
    void ClipMoves(TComponent*, TKIVSelection3* clip, TKIVLine3* track, double& start, double& end, bool& accept)
    {
        album::BaseLineObject const* const object = ObjectOf(*clip);
        double duration = 0;
        // The start goes in as the place wanted and comes back as the one the album finds. A track
        // that cannot hold the object is refused before a place is looked for. Nothing moves in
        // the album until ClipMoved.
        accept =
            LineOf(*track)->CanAddObject(object) && LineOf(*track)->FindPlace(object, start, start, false, duration);
        // A move keeps the length, so the end follows the start that was found.
        end = start + clip->Length();
    }

    void ClipMoved(TComponent*, TKIVLine3* track, TKIVSelection3* clip, TKIVLine3*)
    {
        // Uses the start the clip was left with, which ClipMoves has already fitted to the album.
        // ShowAlbum then brings the other clips up to date.
        LineOf(*track)->InsertObject(ObjectOf(*clip), clip->StartPos());
        ShowAlbum();
    }

    void CurveChanged(TComponent*, TKIVLine3*, TKIVSelection3* clip, TKIVEnvelope3* curve, int)
    {
        TakeCurve(*clip, *curve);
    }

    void CurveLosesPoint(TComponent*, TKIVLine3*, TKIVSelection3* clip, TKIVEnvelope3* curve, int point)
    {
        TakeCurve(*clip, *curve, point);
    }

    // Without the point that is about to be deleted.
    void TakeCurve(const TKIVSelection3& clip, const TKIVEnvelope3& curve, int deleted = -1)
    {
        // The cast is unchecked, so only clips with a source may carry a curve. MakeAlbum gives
        // one to the music alone.
        auto& sound = static_cast<album::BaseSourceLineObject&>(*ObjectOf(clip));
        album::Envelope& loudness = *sound.GetAudioEnvelope();
        // The album's curve is built anew each time, so no point has to be matched with its old
        // self.
        loudness.Clear();
        // The timeline counts from the start of the clip, the album from the start of the source,
        // so the beginning of the loop is added. With the default of -1 no point is left out.
        for (int i = 0; i < curve.GetCount(); i++)
            if (i != deleted)
                loudness.AddPoint(curve.GetValueX(i) + sound.GetLoopBegin(false), curve.GetValueY(i));
        loudness.SetEnabled(true);
        ShowAlbum();
    }

    void MarkerMoved(TComponent*, int)
    {
        // The markers live in the scale; without it there is nothing to take.
        if (!timeline_.Scale())
            return;
        TakeMarkers();
        ShowAlbum();
    }

    void TakeMarkers()
    {
        // All are replaced, and only their times are taken over: the caption "Lunch" stays with
        // the scale.
        album_.GetMarkers()->RemoveAllMarkers();
        for (auto& marker : timeline_.Scale()->Markers)
            album_.GetMarkers()->AddMarker()->SetTime(marker->Value());
    }

    TKIVTimeLine3& timeline_;
    // Unlike the timeline, which is the owner of this editor, the text may go first, so ShowAlbum
    // checks it.
    Ref<ProjectText> text_;
    // Owns the lines and objects that the tags point to, so the tags hold only as long as this
    // does.
    album::TimeLine album_;
};

// A glass with plus or minus, and the whole length.
TImageList* ZoomPictures(TComponent* owner)
{
    auto* const pictures = new TImageList(owner);
    for (int i = 0; i < 3; i++) {
        TBitmap picture(16, 16);
        TCanvas canvas(picture);
        TSmoothCanvas smooth(canvas);
        // The short line in the glass is the minus. Picture 0 gets an upright one as well, further
        // down, which makes it a plus.
        if (i < 2)
            smooth.Ellipse({2, 2, 11, 11}).MoveTo({10, 10}).LineTo({14, 14}).MoveTo({4.5, 6.5}).LineTo({8.5, 6.5});
        else
            smooth.MoveTo({2, 3}).LineTo({2, 13}).MoveTo({14, 3}).LineTo({14, 13}).MoveTo({4, 8}).LineTo({12, 8});
        if (i == 0)
            smooth.MoveTo({6.5, 4.5}).LineTo({6.5, 8.5});
        smooth.Stroke(skin::kMutedText, 1.4);
        pictures->Add(picture);
    }
    return pictures;
}

Sample const sample("pictoreel.TKIVTimeLine3",
    [](Stage& stage) {
        auto* const ruler = AddSkinned<TKIVScaleSlider3>(stage, {0, 0, 100, 25});
        ruler->SetMaxPos(45'000);
        ruler->ZoomFull();
        ruler->SetSelectPos(19'000);
        ruler->CursorStyle = 0;
        auto* const timeline = AddSkinned<TKIVTimeLine3>(stage, {12, 12, 1012, 250});
        timeline->HeadWidth = 90;
        timeline->SetLineHeight(44);
        timeline->TLTextAlign = alsLeftTop;
        timeline->Superposition = spInsertIn;
        timeline->MoveOnlySelectedObject = false;
        timeline->AlignInterval = 5;
        timeline->ShowHScrol = svAlways;
        // The pictures stand in the same order as the hints below: in, out, all.
        timeline->ImageList = ZoomPictures(timeline);
        timeline->ButtonHint = {"Zoom In", "Zoom Out", "Show All"};
        // Has to come before the editor is made, as its constructor puts markers on the scale.
        timeline->SetScale(ruler);
        new AlbumEditor(*timeline, *stage.Add<ProjectText>({12, 262, 1012, 520}));
        stage.GrowWithWindow();
        // The third photo, which exists only once the editor has filled the tracks.
        timeline->Select(timeline->GetLines(0)->GetSelection(2));
    },
    {1024, 532});

}
}
