/*
 * Turns the elements of a composition into a list of items, fits them to the files they name and
 * finds the item that plays at a given time. LoadFromXml builds the list, SetUse adjusts it,
 * ProbeFiles cuts the lengths and applies the transitions, and UpdateStartTimes lays the items end
 * to end. ProbeFiles shortens items in place, so a second run over the same list would subtract
 * the transitions once more. TimeOf reads the start times and therefore needs UpdateStartTimes to
 * have run.
 */
#include "settings_array.h"

#include "vidoshift/api/document_names.h"
#include "vidoshift/file_setting.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace vidoshift {
namespace {

constexpr double kShortestLoop = 1;
// So many files are opened side by side, and then a listener may cancel. With more threads than a decoder has, memory
// is scattered over them, and all decoding afterwards gets slower.
constexpr int kFilesAtOnce = 8;

std::unique_ptr<IVideoSourceSetting> ReadClip(const CXMLReader& xml)
{
    auto clip = std::make_unique<CVideoFileSourceSetting>();
    clip->path = xml.GetAttribute(names::FilePath);
    clip->video_track = xml.GetInt(names::VideoTrack);
    clip->audio_track = clip->measured_audio_track = xml.GetInt(names::AudioTrack);
    clip->sub_picture_track = xml.GetInt(names::SPTrack);
    clip->crop_scale = xml.GetInt(names::CropScale);
    clip->resize_mode = xml.GetInt(names::ResizeType);
    clip->program_chain = xml.GetInt(names::PGCNumber, "-1");
    clip->start_time = xml.GetDouble(names::StartTime);
    double const speed = xml.GetDouble(names::Speed, "1");
    // A speed below 0.01, zero and negative ones included, counts as normal speed, which keeps the
    // division below meaningful.
    clip->speed = speed < 0.01 ? 1 : speed;
    double const end_time = xml.GetDouble(names::EndTime);
    // The length is in composition time: from 1000 to 5000 at speed 2, a clip lasts 2000. A
    // negative end means the end of the track, which ProbeClip fills in.
    clip->duration = end_time < 0 ? kToTheEnd : (end_time - clip->start_time) / clip->speed;
    // For a loop, the end time bounds the repeated part of the file and not the clip, so the
    // length comes from its own attribute.
    if (xml.GetInt(names::Loop) != 0) {
        clip->loop_end = end_time < 0 ? kToTheEnd : end_time;
        clip->play_offset = xml.GetDouble(names::PlayOffset);
        clip->duration = xml.GetDouble(names::Duration);
    }

    clip->video_transforms = xml.GetNode(names::VideoTransforms).GetXml();
    clip->audio_transforms = xml.GetNode(names::AudioTransforms).GetXml();
    if (CXMLReader const look = xml.GetNode(names::SubPictureSetting))
        clip->sub_picture_look = ReadSubPictureLook(look, "Arial Cyr");
    return clip;
}

std::unique_ptr<IVideoSourceSetting> ReadPicture(const CXMLReader& xml)
{
    auto picture = std::make_unique<CImageFileSourceSetting>();
    picture->path = xml.GetAttribute(names::FilePath);
    picture->resize_mode = xml.GetInt(names::ResizeType);
    picture->back_color = xml.GetInt(names::BackColor);
    picture->duration = xml.GetDouble(names::Duration);
    picture->video_transforms = xml.GetNode(names::VideoTransforms).GetXml();
    picture->initial_video_transforms = xml.GetNode(names::InitialVideoTransforms).GetXml();
    return picture;
}

std::unique_ptr<IVideoSourceSetting> ReadColor(const CXMLReader& xml)
{
    auto color = std::make_unique<CColorFileSourceSetting>();
    color->color = xml.GetInt(names::Color);
    color->duration = xml.GetDouble(names::Duration);
    color->video_transforms = xml.GetNode(names::VideoTransforms).GetXml();
    return color;
}

std::unique_ptr<IVideoSourceSetting> ReadTransition(const CXMLReader& xml)
{
    auto transition = std::make_unique<CComposeSourceSetting>();
    transition->duration = xml.GetDouble(names::Time);
    transition->audio_effect = static_cast<AudioEffect>(xml.GetInt(names::AudioEffectID));
    transition->xml = xml.GetXml();
    return transition;
}

// What is known of a clip's file; of a DVD, of the film that the clip names.
HRESULT FindFileSetting(
    IKIVVideoFilesCache& files, const CVideoFileSourceSetting& clip, ComPtr<IKIVVideoFileSetting>& setting)
{
    com::Bstr const path(clip.path);
    // The chain is selected in a file lent by the cache, and the setting is filled before that
    // file is unlocked. S_FALSE, also used when the file is no DVD, falls through to the cache's
    // setting for the path; any other result is returned.
    if (clip.program_chain != -1) {
        ComPtr<IUnknown> lent;
        if (HRESULT const found = files.LockVideoFile(path.Get(), lent.Out()); found != S_OK)
            return found;
        auto const dvd = lent.As<IDVDFile3>();
        HRESULT const selected = dvd ? dvd->SelectProgramChain(clip.program_chain) : S_FALSE;
        if (selected == S_OK) {
            auto const film = com::Make<CKIVVideoFileSetting>();
            film->FillFromFile(clip.path, lent.As<IVideoFile3>().Get());
            setting = film;
        }
        files.UnlockVideoFile(lent.Get());
        if (selected != S_FALSE)
            return selected;
    }
    return files.GetFileSetting(path.Get(), setting.Out());
}

// How much of its file a clip may play.
double TrackDuration(const CVideoFileSourceSetting& clip, IKIVVideoFileSetting& file)
{
    double duration = 0;
    if (clip.video_track != -1) {
        file.get_videoDuration(clip.video_track, &duration);
        return duration;
    }
    file.get_audioDuration(std::max(clip.measured_audio_track, 0), &duration);
    // Sound of 5 ms or less does not count as a length. The clip then keeps its own end if it
    // names no audio track and has a definite duration; otherwise the answer is 0.
    if (duration > 5)
        return duration;
    // Black and silent, a clip is as long as its document says.
    return clip.measured_audio_track == -1 && clip.duration != kToTheEnd ? clip.EndTime() : 0;
}

// Whether a clip is its whole file, as it is, in that format. Albums cut lengths to whole milliseconds.
bool IsWholeFile(const CVideoFileSourceSetting& clip, IKIVVideoFileSetting& file, const IKIVVideoFormat& destination)
{
    // The clip must already be cut to its track, as ProbeClip does. With a track of 5000.4, an end
    // at 5000 still counts as whole, being above 4999.4; an end at 4999 does not.
    double duration = 0;
    if (clip.video_track == -1 || file.get_videoDuration(clip.video_track, &duration) != S_OK ||
        clip.start_time > 0.01 || std::abs(clip.speed - 1) > 0.001 || clip.EndTime() <= duration - 1 || clip.Loops() ||
        !clip.video_transforms.empty())
        return false;
    ComPtr<IUnknown> format;
    file.get_videoFormat(clip.video_track, format.Out());
    auto const coded = format.As<IKIVVideoFormat>();
    return coded && media::FitsInto(*coded, destination);
}

bool ShortenBy(IVideoSourceSetting& item, double length)
{
    // The length is taken off even when the answer is false, which leaves the item with a negative
    // duration.
    item.duration -= length;
    // Lengths are differences of decimal numbers.
    if (item.duration < -0.001)
        return false;
    item.duration = std::max(item.duration, 0.0);
    return true;
}

CVideoFileSourceSetting* AsClip(const std::unique_ptr<IVideoSourceSetting>& item)
{
    return dynamic_cast<CVideoFileSourceSetting*>(item.get());
}

bool IsTransition(const IVideoSourceSetting& item)
{
    return dynamic_cast<const CComposeSourceSetting*>(&item);
}

}

SubPictureLook ReadSubPictureLook(const CXMLReader& xml, std::string_view default_font)
{
    return {
        .top = xml.GetInt(names::Top) != 0,
        .color = xml.GetInt(names::Color),
        .alpha = xml.GetInt(names::Alpha),
        .font = xml.GetAttribute(names::FontName, default_font),
        .font_size = xml.GetDouble(names::FontSize),
        .bold = xml.GetInt(names::FontBold) != 0,
        .italic = xml.GetInt(names::FontItalic) != 0,
        .underline = xml.GetInt(names::FontUnderline) != 0,
        .strikeout = xml.GetInt(names::FontStrikeout) != 0,
    };
}

// Each item is owned through its base type and has to be cloned, while the subtitle formats are
// shared by reference count.
CVideoSourceSettingArray::CVideoSourceSettingArray(const CVideoSourceSettingArray& other)
    : seek_enabled_(other.seek_enabled_)
    , pass_through_(other.pass_through_)
    , sub_picture_formats_(other.sub_picture_formats_)
{
    for (auto& item : other.items_)
        items_.push_back(item->Clone());
}

// Unknown elements are skipped, as is a transition that comes first or right after another one.
// ApplyTransitions counts on the result: each transition has an item on both sides, and neither of
// them is a transition.
void CVideoSourceSettingArray::LoadFromXml(const CXMLReader& video_sources)
{
    Clear();
    auto const elements = video_sources.GetNodes();
    for (const CXMLReader& element : elements) {
        std::string const name = element.GetName();
        if (name == names::VideoSource)
            items_.push_back(ReadClip(element));
        else if (name == names::ImageSource)
            items_.push_back(ReadPicture(element));
        else if (name == names::ColorSource)
            items_.push_back(ReadColor(element));
        else if (name == names::VideoCompose && !items_.empty() && !IsTransition(*items_.back()))
            items_.push_back(ReadTransition(element));
    }
    // A transition needs an item after it.
    if (!items_.empty() && IsTransition(*items_.back()))
        items_.pop_back();
}

void CVideoSourceSettingArray::SetUse(bool disable_audio, bool base_source)
{
    for (auto& item : items_) {
        item->base_source = base_source;
        // Only the track to play is cleared. TrackDuration still needs the measured one for a clip
        // without pictures.
        if (CVideoFileSourceSetting* const clip = AsClip(item); clip && disable_audio)
            clip->audio_track = -1;
    }
}

HRESULT CVideoSourceSettingArray::ProbeFiles(
    IKIVVideoFilesCache& files, const IKIVVideoFormat& destination, const ParsingVideoFile& parsing_video_file)
{
    if (items_.empty())
        return S_FALSE;
    auto const clips = std::ranges::count_if(items_, AsClip);
    bool cancel = false;
    parsing_video_file(0, cancel);
    // Both results start at the best case and can only get worse: one file without seeking, or one
    // item that is no clip, settles it for the whole composition.
    seek_enabled_ = true;
    pass_through_ = HasOnlyClips() ? PassThrough::Yes : PassThrough::No;

    int done = 0;
    for (auto& item : items_) {
        CVideoFileSourceSetting* const clip = AsClip(item);
        if (!clip)
            continue;
        // After a cancel no more files are opened, but the loop still checks that the remaining
        // clips have a length. If they do, the transitions are applied as usual.
        if (!cancel) {
            // True at clips 0, 8, 16 and so on, since `done` counts clips and not items.
            if (done % kFilesAtOnce == 0)
                LearnFiles(files, done);
            ComPtr<IKIVVideoFileSetting> file;
            HRESULT const found = FindFileSetting(files, *clip, file);
            if (found != S_OK)
                return found;
            if (HRESULT const probed = ProbeClip(*clip, *file, destination); probed != S_OK)
                return probed;
            done++;
            parsing_video_file(static_cast<int32_t>(100 * done / clips), cancel);
        } else if (clip->duration == kToTheEnd) {
            // Its length is unknown without probing.
            return S_FALSE;
        }
    }
    return ApplyTransitions() ? S_OK : S_FALSE;
}

// Looks into the next files from a clip on.
void CVideoSourceSettingArray::LearnFiles(IKIVVideoFilesCache& files, int first_clip) const
{
    auto const learner = com::Query<IFilesLearner>(&files);
    if (!learner)
        return;
    std::vector<std::string> paths;
    // The filter has to come before the drop, because `first_clip` counts clips only.
    for (auto& item :
        items_ | std::views::filter(AsClip) | std::views::drop(first_clip) | std::views::take(kFilesAtOnce))
        paths.push_back(AsClip(item)->path);
    if (paths.size() > 1)
        learner->LearnFiles(paths);
}

HRESULT CVideoSourceSettingArray::ProbeClip(
    CVideoFileSourceSetting& clip, IKIVVideoFileSetting& file, const IKIVVideoFormat& destination)
{
    VARIANT_BOOL seek_enabled = VARIANT_FALSE;
    file.get_SeekEnabled(&seek_enabled);
    seek_enabled_ = seek_enabled_ && seek_enabled;
    if (HRESULT const found = FindTracks(clip, file); found != S_OK)
        return found;

    double const track_duration = TrackDuration(clip, file);
    if (track_duration < clip.start_time)
        return kStartBeyondTrack;
    // A loop can fill any length, so only its repeated part is cut. Other clips are cut in
    // composition time: a track of 10000 played from 2000 at speed 2 leaves (10000 - 2000) / 2 =
    // 4000. This also replaces kToTheEnd.
    if (clip.Loops())
        clip.loop_end = std::min(clip.loop_end, track_duration);
    else if (track_duration < clip.EndTime())
        clip.duration = (track_duration - clip.start_time) / clip.speed;
    if (clip.start_time >= clip.EndTime() || (clip.Loops() && clip.loop_end < clip.start_time + kShortestLoop))
        return kEmptyClip;
    // This has to follow the cut above, because IsWholeFile compares the clip's end with the
    // track.
    if (pass_through_ != PassThrough::No && !IsWholeFile(clip, file, destination))
        pass_through_ = PassThrough::No;
    return S_OK;
}

HRESULT CVideoSourceSettingArray::FindTracks(const CVideoFileSourceSetting& clip, IKIVVideoFileSetting& file)
{
    int32_t tracks = 0;
    if (clip.video_track != -1) {
        file.get_videoTracksCount(&tracks);
        if (clip.video_track >= tracks)
            return kNoSuchVideoTrack;
        if (auto const selection = com::Query<IKIVVideoFileSetting2>(&file))
            selection->put_videoTrackNumber(clip.video_track);
    }
    // With audio disabled the number is -1, so a missing sound track is then no failure.
    if (clip.audio_track != -1) {
        file.get_audioTracksCount(&tracks);
        if (clip.audio_track >= tracks)
            return kNoSuchAudioTrack;
    }
    if (clip.sub_picture_track != -1) {
        if (pass_through_ != PassThrough::No)
            pass_through_ = PassThrough::WithSubPictures;
        file.get_dataTracksCount(&tracks);
        if (clip.sub_picture_track >= tracks)
            return kNoSuchSubPictureTrack;
        ComPtr<IUnknown> format;
        if (sub_picture_formats_.empty() && file.get_dataFormat(clip.sub_picture_track, format.Out()) == S_OK)
            sub_picture_formats_.push_back(format);
    }
    return S_OK;
}

// A transition plays the end of the item before it and the start of the one after it.
bool CVideoSourceSettingArray::ApplyTransitions()
{
    // Lengths of 10000, 2000 for the transition, and 8000 become 8000, 2000 and 6000, so the whole
    // lasts 16000.
    for (size_t i = 1; i + 1 < items_.size(); i++) {
        auto const transition = dynamic_cast<CComposeSourceSetting*>(items_[i].get());
        if (!transition)
            continue;
        IVideoSourceSetting& before = *items_[i - 1];
        if (!ShortenBy(before, transition->duration) || !ShortenBy(*items_[i + 1], transition->duration))
            return false;
        transition->offset = before.duration;
        // The item has already lost its start to an earlier transition, but the offset counts from
        // its very beginning. An item of 8000 between transitions of 2000 and 1000 keeps 5000, and
        // the second transition begins at 5000 + 2000 = 7000.
        if (i >= 2 && IsTransition(*items_[i - 2]))
            transition->offset += items_[i - 2]->duration;
    }
    return true;
}

double CVideoSourceSettingArray::UpdateStartTimes()
{
    // Lengths of 8000, 2000 and 6000 give starts of 0, 8000 and 10000. The starts are stale once a
    // duration changes, until this runs again.
    double time = 0;
    for (auto& item : items_) {
        item->start = time;
        time += item->duration;
    }
    return time;
}

void CVideoSourceSettingArray::Clear()
{
    sub_picture_formats_.clear();
    items_.clear();
}

bool CVideoSourceSettingArray::HasOnlyClips() const
{
    return std::ranges::all_of(items_, AsClip);
}

const IVideoSourceSetting* CVideoSourceSettingArray::GetItem(int index) const
{
    return index >= 0 && index < GetCount() ? items_[index].get() : nullptr;
}

Cursor CVideoSourceSettingArray::ItemAt(double time) const
{
    time = std::max(time, 0.0);
    for (int i = 0; i < GetCount(); i++) {
        // The strict comparison gives a boundary to the next item and passes over items of no
        // length: with 8000, 2000 and 6000, time 8000 is item 1 at 0.
        if (items_[i]->duration > time)
            return {i, time};
        time -= items_[i]->duration;
    }
    // What is left of `time` is how far it lies past the end. Less than 0.5 is tolerated and lands
    // just inside the last item: for a total of 16000, time 16000.3 gives 5999.99 in a last item
    // of 6000.
    if (items_.empty() || time >= 0.5)
        return {-1, time};
    return {GetCount() - 1, items_.back()->duration - 0.01};
}

void CVideoSourceSettingArray::Advance(Cursor& cursor, double length) const
{
    while (length > 0 && GetItem(cursor.index)) {
        double const end = GetItem(cursor.index)->duration;
        double const reached = cursor.time + length;
        if (end >= reached + 0.5) {
            cursor.time = reached;
            return;
        }
        // From 960 in an item of 1000, a length of 39.8 reaches 999.8, so the next item begins at
        // -0.2 and the loop ends. A length of 60 leaves 20 for the next round. Past the last item,
        // the index equals GetCount() and the rest of the length is dropped.
        cursor.index++;
        length = reached - end;
        cursor.time = std::min(length, 0.0);
    }
}

double CVideoSourceSettingArray::TimeOf(const Cursor& cursor) const
{
    const IVideoSourceSetting* const item = GetItem(cursor.index);
    return item ? item->start + cursor.time : 0;
}

// A negative cursor time adds to the rest: an item of 6000 at -0.2 has 6000.2 remaining.
double CVideoSourceSettingArray::RemainingTime(const Cursor& cursor) const
{
    const IVideoSourceSetting* const item = GetItem(cursor.index);
    return item ? item->duration - cursor.time : 0;
}

}
