/*
 * Checks the objects that make up a timeline's data: the text they save, what they take from text,
 * and how their lists behave when edited. Most tests write an object out with Text, some after
 * filling it with Load, and compare the result with an exact string, so the order of attributes
 * and the form of numbers are part of the check. The editing tests go through valid and invalid
 * indexes in one sequence, where each step starts from the result of the one before.
 */
#include "pictoreel/timeline/sources/effect_catalog.h"
#include "text.h"

#include <gmock/gmock.h>

namespace TimeLineEditing {
namespace {

constexpr char kMask[] = R"(<Mask type="0"><Rect left="0.1" top="0.1" right="0.9" bottom="0.9"/><Points/></Mask>)";

// A template because envelopes and trajectories share no more here than GetCount and points with a
// time.
template <class Curve>
std::vector<double> Times(const Curve& curve)
{
    std::vector<double> times;
    for (int i = 0; i < curve.GetCount(); i++)
        times.push_back(curve.GetPoint(i).time);
    return times;
}

}

TEST(Data, NewObjectsSaveTheirDefaults)
{
    PipLineObject pip;
    EffectList effects(nullptr);
    effects.Add();
    struct {
        // Brace initialisation binds these references to temporaries that then live as long as the
        // array. With a constructor in this struct they would be gone before the loop.
        const IState& object;
        std::string expected;
    } const cases[] = {
        {VideoCompose(nullptr), R"(<node id="1" htiles="1" vtiles="1"/>)"},
        {AudioCompose(nullptr), R"(<node id="2"/>)"},
        {Chromokey(nullptr), R"(<node color="0" threshold="0" enabled="0"/>)"},
        {Envelope(nullptr), R"(<node type="0" enabled="0"><Points/></node>)"},
        {Trajectory(nullptr),
            R"(<node type="0" aspect="1.3333333333333333"><Static x="0.5" y="0.5" scale="0.5" angle="0"/>)"
            R"(<Points/></node>)"},
        {effects,
            std::string(R"(<node><Effect id="-1" begin="0" end="1" fadein="0" fadeout="1" enabled="1"><Properties/>)") +
                kMask + "</Effect></node>"},
        {DeletionLineObject(), R"(<node begin="0" end="0"/>)"},
    };
    for (auto& c : cases)
        EXPECT_EQ(Text(c.object), c.expected);
    // Just the end is compared, so whatever stands before the two VideoCompose elements is left
    // open.
    EXPECT_THAT(Text(pip),
        testing::EndsWith(R"(<VideoCompose id="1" htiles="1" vtiles="1" duration="0"/>)"
                          R"(<VideoCompose id="1" htiles="1" vtiles="1" duration="0"/>)"
                          R"(<Transparency value="255"/></node>)"));
}

// What comes out of a second save is what came out of the first, and equals what was read where that was complete.
TEST(Data, LoadsWhatItSaved)
{
    Mask mask(nullptr);
    Effect effect(nullptr);
    Envelope envelope(nullptr);
    Trajectory trajectory(nullptr);
    Chromokey key(nullptr);
    // The texts hold values that are easily spoiled: a line break has to be written as &#10;
    // because a plain one in an attribute is read as a space, and 18446744073709551615 is 2^64 -
    // 1, which a double cannot hold exactly.
    struct {
        IState& object;
        const char* text;
    } const cases[] = {
        {mask,
            R"(<node data="größer &lt; &quot;夏&quot;&#10;" type="3"><Rect left="0" top="1e-07" right="2" bottom="3"/>)"
            R"(<Points><Point x="0" y="1"/><Point x="0.1" y="0.2"/></Points></node>)"},
        {effect,
            R"(<node id="100" begin="0.25" end="0.75" fadein="0.3" fadeout="0.7" enabled="0"><Properties>)"
            R"(<Property varianttype="5" scale="1.5"/><Property varianttype="11" on="-1"/>)"
            R"(<Property varianttype="8" text="a&#10;b"/><Property varianttype="21" big="18446744073709551615"/>)"
            R"(<Property varianttype="4" small="0.10000000149011612"/><Property varianttype="0" none=""/>)"
            R"(</Properties><Mask type="1"><Rect left="0" top="0" right="1" bottom="1"/><Points/></Mask></node>)"},
        // Two points of one time are a step, and must not change places.
        {envelope,
            R"(<node type="2" enabled="1"><Points><Point time="0" value="1"/><Point time="5" value="1"/>)"
            R"(<Point time="5" value="0"/><Point time="5" value="0.5"/></Points></node>)"},
        {trajectory,
            R"(<node type="1" aspect="1.5"><Static x="0" y="1" scale="2" angle="90"/><Points>)"
            R"(<Point time="0.5" x="1" y="2" x1="3" y1="4" x2="5" y2="6" scale="7" angle="8"/></Points></node>)"},
        {key, R"(<node color="-16711936" threshold="10" enabled="1"/>)"},
    };
    for (auto& c : cases) {
        EXPECT_TRUE(Load(c.object, c.text));
        EXPECT_EQ(Text(c.object), c.text);
        // The object is already filled now, so a load that added its points to the old ones
        // instead of replacing them would show here.
        EXPECT_TRUE(Load(c.object, c.text));
        EXPECT_EQ(Text(c.object), c.text);
    }
}

TEST(Data, KeepsWhatAnElementDoesNotSay)
{
    VideoCompose compose(nullptr);
    Load(compose, R"(<node id="3" htiles="3" data="x"/>)");
    // "many" is no number, so vtiles keeps its 1. htiles is not mentioned and stays at the 3 of
    // the load before, while id changes to 7.
    Load(compose, R"(<node id="7" vtiles="many"/>)");
    EXPECT_EQ(Text(compose), R"(<node id="7" htiles="3" vtiles="1"/>)");
    EXPECT_FALSE(compose.LoadState({}));

    Mask mask(nullptr);
    // A point takes what it lacks from the point before it: the second names only y, and gets x =
    // 1 from the first.
    Load(mask, R"(<node type="3"><Rect left="0.2"/><Points><Point x="1"/><Point y="2"/></Points></node>)");
    EXPECT_EQ(mask.GetPoints()[1].x, 1);
    EXPECT_EQ(mask.GetPoints()[1].y, 2);
    // Rect and Points differ when they are absent: the rectangle stays as it was, but the list of
    // points is emptied.
    Load(mask, "<node/>");
    EXPECT_EQ(mask.GetRect().left, 0.2);
    EXPECT_EQ(mask.GetPoints().GetSize(), 0);

    Trajectory trajectory(nullptr);
    Load(trajectory, R"(<node><Points><Point time="2" x="0.1" y="0.2"/><Point time="1" x="0.3"/></Points></node>)");
    EXPECT_THAT(Times(trajectory), testing::ElementsAre(1, 2));
    // The points were read as 2, 1 and are kept as 1, 2, so index 0 is the one read last. It names
    // no y, and the 0.2 of the point read before it reaches even its control point.
    EXPECT_EQ(trajectory.GetPoint(0).value.control2.y, 0.2);
}

TEST(Data, ACurveKeepsItsPointsInOrder)
{
    Envelope envelope(nullptr);
    struct {
        double time;
        int index;
    } const added[] = {{0, 0}, {10, 1}, {10, 1}, {-1, 0}, {20, 4}, {5, 2}};
    // A new point goes before those of the same time: the second 10 gets index 1 and not 2. Later
    // -1 moves everything up by one, so 20 lands at 4.
    for (auto& point : added)
        EXPECT_EQ(envelope.AddPoint(point.time, 0.5), point.index) << point.time;
    EXPECT_THAT(Times(envelope), testing::ElementsAre(-1, 0, 5, 10, 10, 20));

    // A time may equal that of a neighbour but not pass it. Index 2 goes from 5 to 10, beside
    // another 10, and is then refused 11; with six points, index 6 does not exist.
    EXPECT_TRUE(envelope.SetPointTime(2, 10));
    EXPECT_FALSE(envelope.SetPointTime(2, 11));
    EXPECT_FALSE(envelope.SetPointTime(6, 30));
    EXPECT_TRUE(envelope.SetPointTime(5, 10));
    EXPECT_FALSE(envelope.SetPointValue(-1, 1));
    EXPECT_THAT(Times(envelope), testing::ElementsAre(-1, 0, 10, 10, 10, 10));
}

TEST(Data, AnIndexOutsideIsReportedAndHarmless)
{
    std::vector<std::string> reports;
    KIVUTILS::SetAssertionReceiver([&](const std::string& report) { reports.push_back(report); });
    Envelope envelope(nullptr);
    EffectList effects(nullptr);
    Effect effect(nullptr);
    std::string name;
    envelope.DeletePoint(0);
    // In an empty list 0 is the one valid place to insert. The expected reports differ
    // accordingly: access demands an index below the size, insertion allows the size itself.
    EXPECT_EQ(effects.Insert(1), nullptr);
    EXPECT_FALSE(effect.GetPropertyName(0, name));
    // The receiver refers to the local reports, so it must be taken out before the test ends.
    KIVUTILS::SetAssertionReceiver({});

    EXPECT_THAT(reports,
        testing::ElementsAre(testing::StartsWith("_ASSERTE: nIndex >= 0 && nIndex < m_nSize failed - templates.h/"),
            testing::StartsWith("_ASSERTE: Index >= 0 && Index <= m_nSize failed - "), testing::_));
}

TEST(Data, AnEffectKeepsItsPropertiesInTheOrderInWhichTheyWereLastSet)
{
    Effect effect(nullptr);
    // Setting scale again moves it behind angle instead of adding a third entry.
    for (auto* name : {"scale", "angle", "scale"})
        EXPECT_TRUE(effect.SetProperty(name, com::Variant::Double(1)));
    std::string first;
    EXPECT_TRUE(effect.GetPropertyName(0, first));
    EXPECT_EQ(first, "angle");

    // What a project could not keep is refused at once.
    EXPECT_FALSE(effect.SetProperty("two words", com::Variant::Int(1)));
    // A property is saved as an attribute of its own name beside varianttype, which holds the
    // type, so this name would collide with it.
    EXPECT_FALSE(effect.SetProperty("varianttype", com::Variant::Int(1)));
    EXPECT_FALSE(effect.SetProperty("object", com::Variant::Object(nullptr)));
    EXPECT_FALSE(effect.SetProperty("endless", com::Variant::Double(INFINITY)));
    // Still angle and scale: a refused property leaves nothing behind.
    EXPECT_EQ(effect.GetPropertyCount(), 2);
}

TEST(Data, EffectsChangePlaces)
{
    EffectList effects(nullptr);
    for (int id : {1, 2, 3})
        effects.Add()->SetId(id);
    auto const ids = [&] {
        std::string text;
        for (int i = 0; i < effects.GetCount(); i++)
            text += std::to_string(effects.GetItem(i)->GetId());
        return text;
    };
    // The target is the index after the move, so 123 becomes 231. The calls with 3, 5 and 7 lie
    // outside three effects and change nothing, which leaves 213 for the last exchange to turn
    // into 312.
    effects.Move(0, 2);
    EXPECT_EQ(ids(), "231");
    effects.Move(2, 1);
    EXPECT_EQ(ids(), "213");
    effects.Move(0, 3);
    effects.Exchange(0, 5);
    effects.Exchange(0, 2);
    effects.Remove(7);
    EXPECT_EQ(ids(), "312");
    effects.Remove(1);
    EXPECT_EQ(ids(), "32");
}

TEST(Data, TheEffectCatalogueNamesTransforms)
{
    struct {
        int32_t id;
        const char* name;
    } const cases[] = {{100, "ImageTransform-AdjustBrightness"}, {212, "ImageTransform-AdjustSepia"},
        {920, "AudioTransform-Equalizer"}, {EffectCatalog::kEnvelope, "AudioTransform-Envelope"}, {115, ""}, {-1, ""}};
    // 115 lies between known numbers and -1 is the id of a new effect; both give an empty name and
    // no error.
    for (auto& c : cases)
        EXPECT_EQ(EffectCatalog::GetElementName(c.id), c.name);
}

}
