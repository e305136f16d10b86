// The document of a render job: the composition, the files to write and what their writer needs to know.

#include "converter.h"
#include "platform/media/video_file.h"
#include "xml_builder.h"

using namespace TimeLineEditing;
namespace names = vidoshift::names;

namespace {

// Where the writer of a file type looks for its settings; nothing for types without any.
const char* WriterSettings(int32_t file_type)
{
    // The chosen name also decides about chapters: BuildConverterXml writes them inside this
    // element, so a file type that gets null here has none.
    if (file_type == FileType::DvdFolder)
        return names::DVDParam;
    if (file_type == FileType::WindowsMedia)
        return names::WMVParam;
    return IsQuickTimeFamily(file_type) ? names::QTParam : nullptr;
}

}

bool XMLBuilder::BuildConverterXml(const Converter* job, std::string& text)
{
    // This call is made for the tree that it leaves in document_; its text is thrown away, because
    // the text of the whole job is made at the end.
    std::string unused;
    if (!job || !BuildTimeLineXml(job->GetTimeLine(), unused))
        return false;
    Node const multi_source = document_.GetRoot();

    XML::XMLDocumentWrapper document;
    Node root = document.CreateRoot(names::VideoConverter);
    root.SetAttribute(names::ThreadType, job->GetThreadType());
    root.SetAttribute(names::ThreadPriority, job->GetThreadPriority());
    // The composition is copied into the new document, which takes the place of document_ below.
    root.AppendCopy(multi_source);

    Node destination = root.AddChild(names::Destination);
    destination.SetAttribute(names::FilePath, job->GetDestination());
    destination.SetAttribute(names::FileType, job->GetFileType());
    // A limit of -1 means none, and the attribute is left out.
    if (job->GetMaxFileSize() > 0)
        destination.SetAttribute(names::MaxFileSize, job->GetMaxFileSize());
    destination.AppendCopy(MediaFormatToXml(job->GetVideoFormat().Get(), names::VideoFormat));
    destination.AppendCopy(MediaFormatToXml(job->GetAudioFormat().Get(), names::AudioFormat));

    if (const char* const name = WriterSettings(job->GetFileType())) {
        Node settings = destination.AddChild(names::AdditionalParam).AddChild(name);
        if (job->GetFileType() == FileType::DvdFolder) {
            settings.AddChild(names::Params).SetAttribute(names::PrepareDVDFolder, 1);
            settings.AddChild(names::Titleset).SetAttribute(names::TitlesetNumber, job->GetTitlesetNumber());
        }
        WriteChapters(settings, *job->GetTimeLine(), *job->GetChapters());
    }
    // The job's document has to be in place before Finish, which is given nothing but the string
    // to fill.
    document_ = document;
    return Finish(text);
}

// Chapters inside a deleted time fall away, those behind it move up.
void XMLBuilder::WriteChapters(Node parameters, TimeLine& timeline, const ChapterList& chapters)
{
    Node element = parameters.AddChild(names::Chapters);
    // The loop below relies on cuts that are sorted by time and do not overlap.
    std::vector<Cut> const cuts = CutsOf(timeline);
    for (int i = 0; i < chapters.GetCount(); i++) {
        double const time = chapters.GetItem(i)->GetTime();
        double deleted = 0;
        // Adds up the cuts that end at or before the chapter, and stops at the first that ends
        // later. With one cut from 1000 to 3000, a chapter at 5000 moves to 3000 and one at 3000
        // to 1000. Chapters at 1000 and 2000 are dropped, as the cut's begin belongs to it and its
        // end does not.
        auto cut = cuts.begin();
        for (; cut != cuts.end() && cut->end <= time; ++cut)
            deleted += cut->end - cut->begin;
        if (cut == cuts.end() || time < cut->begin)
            element.AddChild(names::Chapter).SetAttribute(names::TimeStamp, time - deleted);
    }
}
