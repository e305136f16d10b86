#pragma once

#include "pictoreel/timeline/media_formats.h"
#include "pictoreel/timeline/timeline.h"
#include "vidoshift/api/document_names.h"

#include <string>
#include <vector>

namespace TimeLineEditing {
class ChapterList;
class Converter;
}

// Writes the texts that tell the conversion server what to play or to render. Each call writes one whole document; what
// the model lacks is left out of it.
class XMLBuilder {
public:
    // One clip by itself, with its effects.
    bool BuildSourceXml(TimeLineEditing::BaseSourceLineObject* object, std::string& text);
    bool BuildSourceLineXml(TimeLineEditing::SourceLine* line, std::string& text);
    // The whole album, without the times that its deletion line marks.
    bool BuildTimeLineXml(TimeLineEditing::TimeLine* timeline, std::string& text);
    // The album and the files to render it into.
    bool BuildConverterXml(const TimeLineEditing::Converter* job, std::string& text);

private:
    using Node = XML::XMLNodeWrapper;
    // When a transform acts.
    struct Timing {
        double begin;
        double end;
        double fadein = 0;
        double fadeout = 0;
    };

    // A time that the album leaves out.
    struct Cut {
        double begin;
        double end;
    };

    void CreateSkeleton();
    bool Finish(std::string& text);
    // What the deletion line marks; spans that overlap or touch are one cut.
    static std::vector<Cut> CutsOf(const TimeLineEditing::TimeLine& timeline);
    void WriteTimeLine(TimeLineEditing::TimeLine& timeline);
    void WriteDestinationFormat(const ComPtr<IKIVVideoFormat>& video, const ComPtr<IKIVAudioFormat>& audio);

    // The main track.
    void WriteVideoSources(TimeLineEditing::SourceLine& line);
    void WriteFiller(double duration);
    static Node MakeSourceElement(TimeLineEditing::BaseSourceLineObject& object);
    static Node MakeComposeElement(TimeLineEditing::SourceLineObject& object, double time);

    // Effects, envelopes and volumes become transforms.
    static void WriteObjectTransforms(Node element, TimeLineEditing::BaseSourceLineObject& object);
    static void WriteAudioTransforms(Node element, TimeLineEditing::BaseSourceLineObject& object);
    static void WriteEffectGroup(Node transforms, TimeLineEditing::EffectLinesGroup& group);
    static void WriteEffectList(Node transforms, const TimeLineEditing::EffectList& effects, double begin, double end);
    static void WriteEffect(Node transforms, const TimeLineEditing::Effect& effect, double begin, double end);
    static void WriteMask(Node copy, const TimeLineEditing::Mask& mask);
    static void WriteEnvelope(
        Node transforms, const TimeLineEditing::Envelope& envelope, double duration, double offset);
    static void WriteVolume(Node transforms, int32_t volume, double duration);
    static void WriteTiming(Node transform, const Timing& timing);

    // Pictures in the picture.
    void WritePipGroup(TimeLineEditing::PipLinesGroup& group);
    void WritePipObject(TimeLineEditing::PipLineObject& object, int32_t volume);
    static void WriteOverlaySettings(Node setting, TimeLineEditing::PipLineObject& object);
    static void WriteOverlayFormat(Node format, TimeLineEditing::PipLineObject& object);

    // Music.
    void WriteMixGroup(TimeLineEditing::MixLinesGroup& group);
    static void WriteMixObject(Node sources, TimeLineEditing::BaseSourceLineObject& object);

    static void WriteChapters(
        Node parameters, TimeLineEditing::TimeLine& timeline, const TimeLineEditing::ChapterList& chapters);

    XML::XMLDocumentWrapper document_;
    Node video_sources_;
    Node destination_format_;
    Node video_transforms_;
    Node audio_transforms_;
    Node video_overlays_;
    Node audio_overlays_;
};
