#pragma once
// The names of the elements and attributes in the program's documents.

namespace XmlTagTable {

// Project: elements
inline constexpr char Rect[] = "Rect";
inline constexpr char Points[] = "Points";
inline constexpr char Point[] = "Point";
inline constexpr char Properties[] = "Properties";
inline constexpr char Property[] = "Property";
inline constexpr char Mask[] = "Mask";
inline constexpr char Effect[] = "Effect";
inline constexpr char VideoCompose[] = "VideoCompose";
inline constexpr char AudioCompose[] = "AudioCompose";
inline constexpr char Transparency[] = "Transparency";
inline constexpr char Trajectory[] = "Trajectory";
inline constexpr char Static[] = "Static";
inline constexpr char Chromokey[] = "Chromokey";
inline constexpr char Source[] = "Source";
inline constexpr char InitialVideoEffects[] = "InitialVideoEffects";
inline constexpr char ColorCorrection[] = "ColorCorrection";
inline constexpr char VideoEffects[] = "VideoEffects";
inline constexpr char AudioEffects[] = "AudioEffects";
inline constexpr char AudioEnvelope[] = "AudioEnvelope";
inline constexpr char Effects[] = "Effects";
inline constexpr char Objects[] = "Objects";
inline constexpr char Object[] = "Object";
inline constexpr char Lines[] = "Lines";
inline constexpr char Line[] = "Line";
inline constexpr char Marker[] = "Marker";
inline constexpr char SourceGroup[] = "SourceGroup";
inline constexpr char DeletionGroup[] = "DeletionGroup";
inline constexpr char VideoEffectGroup[] = "VideoEffectGroup";
inline constexpr char TextGroup[] = "TextGroup";
inline constexpr char AudioEffectGroup[] = "AudioEffectGroup";
inline constexpr char PipGroup[] = "PipGroup";
inline constexpr char MixGroup[] = "MixGroup";
inline constexpr char Markers[] = "Markers";
inline constexpr char VideoFormat[] = "VideoFormat";
inline constexpr char AudioFormat[] = "AudioFormat";
inline constexpr char TimeLine[] = "TimeLine";

// Project: attributes
inline constexpr char data[] = "data";
inline constexpr char type[] = "type";
inline constexpr char left[] = "left";
inline constexpr char top[] = "top";
inline constexpr char right[] = "right";
inline constexpr char bottom[] = "bottom";
inline constexpr char x[] = "x";
inline constexpr char y[] = "y";
inline constexpr char x1[] = "x1";
inline constexpr char y1[] = "y1";
inline constexpr char x2[] = "x2";
inline constexpr char y2[] = "y2";
inline constexpr char id[] = "id";
inline constexpr char begin[] = "begin";
inline constexpr char end[] = "end";
inline constexpr char fadein[] = "fadein";
inline constexpr char fadeout[] = "fadeout";
inline constexpr char enabled[] = "enabled";
inline constexpr char locked[] = "locked";
inline constexpr char htiles[] = "htiles";
inline constexpr char vtiles[] = "vtiles";
inline constexpr char duration[] = "duration";
inline constexpr char time[] = "time";
inline constexpr char value[] = "value";
inline constexpr char angle[] = "angle";
inline constexpr char scale[] = "scale";
inline constexpr char aspect[] = "aspect";
inline constexpr char color[] = "color";
inline constexpr char threshold[] = "threshold";
inline constexpr char filename[] = "filename";
inline constexpr char width[] = "width";
inline constexpr char height[] = "height";
inline constexpr char sourcebegin[] = "sourcebegin";
inline constexpr char sourceend[] = "sourceend";
inline constexpr char audiotrack[] = "audiotrack";
inline constexpr char videotrack[] = "videotrack";
inline constexpr char subpicturetrack[] = "subpicturetrack";
inline constexpr char speed[] = "speed";
inline constexpr char volume[] = "volume";
inline constexpr char cropscale[] = "cropscale";
inline constexpr char loop[] = "loop";
inline constexpr char loopbegin[] = "loopbegin";
inline constexpr char mute[] = "mute";
inline constexpr char sourcetype[] = "sourcetype";
inline constexpr char varianttype[] = "varianttype";
inline constexpr char timebinding[] = "timebinding";
inline constexpr char resizetype[] = "resizetype";
inline constexpr char version[] = "version";

}

// Render descriptions, which the conversion server reads.
namespace XmlRenderTable {

// Elements
inline constexpr char MultiSource[] = "MultiSource";
inline constexpr char SingleSource[] = "SingleSource";
inline constexpr char VideoSources[] = "VideoSources";
inline constexpr char VideoSource[] = "VideoSource";
inline constexpr char ImageSource[] = "ImageSource";
inline constexpr char ColorSource[] = "ColorSource";
inline constexpr char VideoCompose[] = "VideoCompose";
inline constexpr char InitialVideoTransforms[] = "InitialVideoTransforms";
inline constexpr char VideoTransforms[] = "VideoTransforms";
inline constexpr char AudioTransforms[] = "AudioTransforms";
inline constexpr char DestinationFormat[] = "DestinationFormat";
inline constexpr char VideoFormat[] = "VideoFormat";
inline constexpr char AudioFormat[] = "AudioFormat";
inline constexpr char VideoOverlays[] = "VideoOverlays";
inline constexpr char VideoOverlay[] = "VideoOverlay";
inline constexpr char OverlaySetting[] = "OverlaySetting";
inline constexpr char AlphaTransparency[] = "AlphaTransparency";
inline constexpr char VideoComposeBegin[] = "VideoComposeBegin";
inline constexpr char VideoComposeEnd[] = "VideoComposeEnd";
inline constexpr char ChromokeySetting[] = "ChromokeySetting";
inline constexpr char centerx[] = "centerx";
inline constexpr char centery[] = "centery";
inline constexpr char CubicBezierCurve[] = "CubicBezierCurve";
inline constexpr char Rotate[] = "Rotate";
inline constexpr char Scale[] = "Scale";
inline constexpr char AudioOverlays[] = "AudioOverlays";
inline constexpr char AudioSources[] = "AudioSources";
inline constexpr char AudioSource[] = "AudioSource";
inline constexpr char Source[] = "Source";
inline constexpr char timeline[] = "timeline";
inline constexpr char ImageCopy[] = "ImageCopy";
inline constexpr char ImageClear[] = "ImageClear";
inline constexpr char VideoConverter[] = "VideoConverter";
inline constexpr char Destination[] = "Destination";
inline constexpr char AdditionalParam[] = "AdditionalParam";
inline constexpr char DVDParam[] = "DVDParam";
inline constexpr char QTParam[] = "QTParam";
inline constexpr char WMVParam[] = "WMVParam";
inline constexpr char Params[] = "Params";
inline constexpr char Titleset[] = "Titleset";
inline constexpr char Chapters[] = "Chapters";
inline constexpr char Chapter[] = "Chapter";

// Attributes
inline constexpr char FilePath[] = "FilePath";
inline constexpr char AudioTrack[] = "AudioTrack";
inline constexpr char VideoTrack[] = "VideoTrack";
inline constexpr char SPTrack[] = "SPTrack";
inline constexpr char StartTime[] = "StartTime";
inline constexpr char EndTime[] = "EndTime";
inline constexpr char Speed[] = "Speed";
inline constexpr char CropScale[] = "CropScale";
inline constexpr char ResizeType[] = "ResizeType";
inline constexpr char BackColor[] = "BackColor";
inline constexpr char Duration[] = "Duration";
inline constexpr char CropLeft[] = "CropLeft";
inline constexpr char CropTop[] = "CropTop";
inline constexpr char CropWidth[] = "CropWidth";
inline constexpr char CropHeight[] = "CropHeight";
inline constexpr char Color[] = "Color";
inline constexpr char Time[] = "Time";
inline constexpr char effectid[] = "effectid";
inline constexpr char AudioEffectID[] = "AudioEffectID";
inline constexpr char begin[] = "begin";
inline constexpr char end[] = "end";
inline constexpr char fadein[] = "fadein";
inline constexpr char fadeout[] = "fadeout";
inline constexpr char index[] = "index";
inline constexpr char index_from[] = "index-from";
inline constexpr char index_to[] = "index-to";
inline constexpr char metric[] = "metric";
inline constexpr char mask_type[] = "mask-type";
inline constexpr char mask_points[] = "mask-points";
inline constexpr char TimeArray[] = "TimeArray";
inline constexpr char pcAmplifyArray[] = "pcAmplifyArray";
inline constexpr char SplineType[] = "SplineType";
inline constexpr char dbAmplify[] = "dbAmplify";
inline constexpr char AudioWeight[] = "AudioWeight";
inline constexpr char Type[] = "Type";
inline constexpr char color[] = "color";
inline constexpr char threshold[] = "threshold";
inline constexpr char Points[] = "Points";
inline constexpr char Angle[] = "Angle";
inline constexpr char Units[] = "Units";
inline constexpr char Amplify[] = "Amplify";
inline constexpr char PlayOffset[] = "PlayOffset";
inline constexpr char ThreadType[] = "ThreadType";
inline constexpr char ThreadPriority[] = "ThreadPriority";
inline constexpr char FileType[] = "FileType";
inline constexpr char MaxFileSize[] = "MaxFileSize";
inline constexpr char PrepareDVDFolder[] = "PrepareDVDFolder";
inline constexpr char TitlesetNumber[] = "TitlesetNumber";
inline constexpr char TimeStamp[] = "TimeStamp";

}
