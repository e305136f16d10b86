/*
 * Lets the code that writes a document and the code that reads it share one spelling of each name.
 * A constant is spelled like its text; elements begin with a capital, attributes are in lower
 * case. Being inline, a constant is one object in the whole program, however many files include
 * the header. The texts are part of the file format: once one is changed, lookups by it no longer
 * find what earlier documents hold under the old name.
 */
#pragma once
// The names of the elements and attributes in the program's documents.

namespace XmlTagTable {

// Project: elements
inline constexpr char Rect[] = "Rect";
inline constexpr char Points[] = "Points";
inline constexpr char Point[] = "Point";
// Singular and plural are separate constants, here and further down. Mixing them up still
// compiles, but the lookup then finds nothing or another element.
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
// TimeLine::LoadState goes from a group's element through Lines to Line to reach the main lines of
// the source and deletion groups.
inline constexpr char Lines[] = "Lines";
inline constexpr char Line[] = "Line";
inline constexpr char Marker[] = "Marker";
// TimeLine::SaveState adds one element per group, and LoadState looks each up by name, so their
// order in the document does not matter to it.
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
// Shares its name with the class TimeLineEditing::TimeLine; the namespace keeps the two apart.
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
// The standard library also has std::begin and std::end. Where using directives bring in both
// namespaces, the bare names are ambiguous and need a qualifier.
inline constexpr char begin[] = "begin";
inline constexpr char end[] = "end";
inline constexpr char place[] = "place";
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
// TimeLine saves and loads this and resizetype through SaveField and LoadField, on its own element
// rather than on a child.
inline constexpr char timebinding[] = "timebinding";
inline constexpr char resizetype[] = "resizetype";
inline constexpr char version[] = "version";

}
