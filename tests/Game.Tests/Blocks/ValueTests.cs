/*
 * Checks how block settings turn into the text stored in levels and back. Read and Write fetch the
 * transform for a type and call it with a nearly empty context, while the test of references
 * supplies a guid manager of its own. The data sets separate the exact format that is written from
 * the looser input that is also accepted, and further cases cover refused text, older formats and
 * names containing separators.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Procedural;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

public class ValueTests
{
    /// <summary>
    /// Passes an existing value as the original, which a transform may update instead of creating a
    /// new one, as the one for Options does below.
    /// </summary>
    private static object? Read(Type type, string text, object? original = null) =>
        TransformUtils.GetTransform(type).Deserialize(text, new TransformContext(null, null, original));

    private static string? Write(Type type, object value) =>
        TransformUtils.GetTransform(type).Serialize(value, new TransformContext(null, null));

    /// <summary>
    /// Floats keep at most seven significant digits, so 12345678 becomes 1.234568E+07, and negative
    /// zero loses its sign. A colour channel is cut, not rounded: 0.5 * 255 = 127.5 gives 7F.
    /// </summary>
    public static TheoryData<Type, object, string> Written => new()
    {
        { typeof(bool), true, "True" },
        { typeof(float), 0.1f, "0.1" },
        { typeof(float), 1f / 3, "0.3333333" },
        { typeof(float), 1e-6f, "1E-06" },
        { typeof(float), 0.0001f, "0.0001" },
        { typeof(float), 1234567f, "1234567" },
        { typeof(float), 12345678f, "1.234568E+07" },
        { typeof(float), -0f, "0" },
        { typeof(int), -12, "-12" },
        { typeof(Color), new Color(1, 0.5f, 0), "0xFF7F00FF" },
        { typeof(Vector2), new Vector2(1, 2.5f), "1,2.5" },
        { typeof(Vector3), new Vector3(-2, 0, 2), "-2,0,2" },
        { typeof(Vector4), new Vector4(1, 2, 3, 4), "1,2,3,4" },
        { typeof(IEnumerable<int>), new HashSet<int> { 1, 3 }, "1,3" },
        { typeof(Vector3[]), new[] { new Vector3(1, 2, 3) }, "AACAPwAAAEAAAEBA" },
        { typeof(List<bool[,]>), new List<bool[,]> { new[,] { { true, false }, { false, true } } }, "[[[true,false],[false,true]]]" },
        { typeof(Ease), Ease.InOutQuad, "InOutQuad" },
        { typeof(FloatRange), new FloatRange(0.5f, 2), "0.5|2" },
        {
            typeof(BezierCurve), new BezierCurve([new(default, new Vector3(-1, 0, 0), new Vector3(1, 0, 0), 15)]) { close = true },
            "True|0,0,0& -1,0,0& 1,0,0& Connected& 15"
        },
    };

    [Theory]
    [MemberData(nameof(Written))]
    public void Values_are_written_in_the_format_of_levels_and_read_back(Type type, object value, string text)
    {
        Assert.Equal(text, Write(type, value));
        // Compares texts, not values, because digits may be lost: 12345678 comes back as 12345680,
        // which is written the same way again.
        Assert.Equal(text, Write(type, Read(type, text)!));
    }

    /// <summary>
    /// A comma in a single float is skipped as a digit separator, so "1,5" is 15 and not 1.5. One
    /// number fills both parts of a Vector2, and a surplus third one is dropped. A bool is true
    /// only for the word, so "1" gives false.
    /// </summary>
    public static TheoryData<Type, string, object?> Lenient => new()
    {
        { typeof(bool), " TRUE ", true },
        { typeof(bool), "1", false },
        { typeof(float), " 1,5 ", 15f },
        { typeof(Vector2), "3", new Vector2(3, 3) },
        { typeof(Vector2), "1,2,3", new Vector2(1, 2) },
        { typeof(Vector3), "1, 2, 3", new Vector3(1, 2, 3) },
        { typeof(Color), "", Color.Black },
        { typeof(ProceduralBlock), "", null },
    };

    [Theory]
    [MemberData(nameof(Lenient))]
    public void Imprecise_values_typed_by_hand_are_accepted(Type type, string text, object? value) => Assert.Equal(value, Read(type, text));

    /// <summary>
    /// Names of an Ease must match in case, and its number is refused too. Unlike a surplus part, a
    /// missing one is an error: a Vector3 can't be made from two numbers. The exact exception is
    /// left open, as long as it derives from SystemException.
    /// </summary>
    [Theory]
    [InlineData(typeof(float), "tall")]
    [InlineData(typeof(int), "1.5")]
    [InlineData(typeof(Vector3), "1,2")]
    [InlineData(typeof(Vector2), "a,1")]
    [InlineData(typeof(Ease), "linear")]
    [InlineData(typeof(Ease), "1")]
    [InlineData(typeof(BezierCurve), "True|")]
    [InlineData(typeof(ITrigger), "abc")]
    [InlineData(typeof(Options), "a")]
    [InlineData(typeof(List<int>), "1")]
    public void Invalid_values_are_refused(Type type, string text) => Assert.ThrowsAny<SystemException>(() => Read(type, text));

    [Fact]
    public void Values_in_older_formats_can_be_read()
    {
        // Without "True|" for a closed curve or "False|", and without the point's roll.
        var curve = (BezierCurve)Read(typeof(BezierCurve), "0,0,0& 0,0,0& 0,0,0& Broken")!;
        // The text has no flag at its start, so the curve has to count as open.
        Assert.False(curve.close);
        Assert.Equal(BezierPoint.HandleTypeEnum.Broken, curve[0].HandleType);

        // Only the selection is taken from there.
        var sides = new Options(["Top", "Left"], ["Left"], true, true);
        const string olderForm = """{"options":["A"],"selectedOptions":["Top"],"allowOff":false,"allowMultiple":false}""";
        // Reading changes the original in place and returns that same object, so others that hold
        // it see the new selection.
        Assert.Same(sides, Read(typeof(Options), olderForm, sides));
        Assert.Equal(["Top"], sides.selectedOptions);
        // Still true although the text says false, because the flags come from the original.
        Assert.True(sides.allowOff);
    }

    [Fact]
    public void Names_may_contain_the_separators_of_stored_values()
    {
        var bindings = new AdapterBindings
        {
            CompositeBindings =
            [
                new()
                {
                    // The characters | and & also separate the parts of the stored text, so
                    // writing has to disguise them in a way that reading can undo.
                    Name = "Up & down | 50%: all",
                    Id = "0f3a9c21",
                    Bindings = [new() { Guid = "a1b2c3d4", AttributeId = "scriptgraph_0_speed%:&|" }, new() { Guid = "a1b2c3d4" }],
                },
                new() { Name = "Force", Id = "77aa00ff" },
            ],
        };
        var text = Write(typeof(AdapterBindings), bindings)!;
        var read = (AdapterBindings)Read(typeof(AdapterBindings), text)!;

        Assert.EndsWith("|Force&77aa00ff&", text); // It has no bindings.
        Assert.Equal("Up & down | 50%: all", read.CompositeBindings[0].Name);
        Assert.Equal("scriptgraph_0_speed%:&|[a1b2c3d4]", read.CompositeBindings[0].Bindings[0].ToString()); // ATTRIBUTE[GUID]
        // Also covers what isn't checked singly, such as the binding without an AttributeId.
        Assert.Equal(text, Write(typeof(AdapterBindings), read));
    }

    [Fact]
    public void References_are_stored_by_guid()
    {
        using var host = new HeadlessHost();
        var target = new SceneObject("Known");
        var stranger = new SceneObject("Stranger");
        var guids = new BlockGuidManager();
        guids.SetGuid("a1b2c3d4", target);
        // Guids are resolved through this manager, so only objects entered in it can be stored or
        // found.
        var context = new TransformContext(null, guids);
        var objects = TransformUtils.GetTransform(typeof(SceneObject[]));

        // An object without a guid is written like null, as an empty entry. The separators remain,
        // so the positions in the array are kept.
        Assert.Equal("a1b2c3d4||", objects.Serialize(new[] { target, stranger, null }, context));
        // An unknown guid gives null rather than an error.
        Assert.Equal<SceneObject?>([target, null, null], (SceneObject?[])objects.Deserialize("a1b2c3d4||ffffffff", context)!);

        // This name stands for a missing trigger.
        var trigger = (ITrigger)TransformUtils.GetTransform(typeof(Trigger)).Deserialize("ffffffff#A#B", context)!;
        Assert.Equal("lol", trigger.Name);

        // The GUID is taken, and the object has one.
        Assert.Throws<ArgumentException>(() => guids.SetGuid("a1b2c3d4", stranger));
        // A second guid for the same object would make it ambiguous which one to store.
        Assert.Throws<ArgumentException>(() => guids.Register(target));
    }
}
