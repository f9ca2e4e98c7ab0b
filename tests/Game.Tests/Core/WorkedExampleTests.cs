/*
 * Runs a table of small examples, each a piece of work and the text its result should have, and
 * checks separately that arrays survive being written to bytes and read back. Names turns the keys
 * of the table into test cases, and the theory looks up its example by that key, runs it and
 * converts the result with Show. An exception counts as a result too and is compared by its type
 * name. After and Abc supply fresh lists for helpers that change their argument.
 */
using System.Collections;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

/// <summary>Compares the results of helpers for plain values with known ones, written as text.</summary>
public sealed class WorkedExampleTests
{
    /// <summary>
    /// The key names the test case. The work is a delegate, so nothing runs while the table is
    /// built, and an exception belongs to its own case instead of breaking the whole class. Keys
    /// must be unique: this initializer assigns by key, so a second entry with the same key
    /// silently replaces the first. Expected texts follow the format of Show, with lists in square
    /// brackets and spaces between items. In "nth comma", for example, the second comma of "a,b,c"
    /// is at index 3, and the third and the zeroth don't exist, which gives "[3 -1 -1]".
    /// </summary>
    private static readonly Dictionary<string, (string Expected, Func<object?> Work)> examples = new()
    {
        ["nth comma"] = ("[3 -1 -1]", () => new[] { 2, 3, 0 }.Select(n => "a,b,c".IndexOfNth(',', n))),
        ["endings"] = ("[abcde abc x]", () => new[] { "abc".WithEnding("cde"), "abc".WithEnding("bc"), ((string?)null).WithEnding("x") }),
        ["cut texts"] = ("[abc... ef a.b]", () => new[] { "abcdef".Truncate(3), "abcdef".Right(2), "a.b.c".RemoveExtension() }),
        ["character outside"] = ("ArgumentOutOfRangeException", () => "abc".ReplaceAt(3, 'x')),
        ["chunks"] = ("[4 4 2]", () => new int[10].SplitToChunks(4).Select(chunk => chunk.Count)),
        ["replace"] = ("abc", () => OtherExtensions.Replace("aXbxc", "x", null, StringComparison.OrdinalIgnoreCase)),
        ["coloured text"] = ("<color=#FF0000FF>a</color>", () => "a".Color(new Color(1, 0, 0))),
        ["numerals"] = ("[MCMXCIV MMMCMXCIX X ]", () => new[] { 1994, 3999, 10, 0 }.Select(Utils.ToRoman)),
        ["numeral too large"] = ("IndexOutOfRangeException", () => 4000.ToRoman()),
        ["numeral below zero"] = ("IndexOutOfRangeException", () => (-1).ToRoman()),
        ["binary digits"] = ("[5 0 -7]", () => new[] { 5, 0, -7 }.Select(number => number.ToBooleanArray().ToInt())),
        ["colour from number"] = ("0x00FF0080", () => 0x00FF0080u.ToColor().colorToHex()),
        ["number from colour"] = ("FF0000FF 255", () => $"{0xFF0000.ToColor().ToUint():X} {0xFF0000.ToColor().ToInt()}"),
        ["hues"] = ("[0 120 240 300 0]", () => new[] { 0xFF0000, 0xFF00, 0xFF, 0xFF00FF, 0x808080 }.Select(rgb => rgb.ToColor().getHue())),
        ["colour wheel"] = ("[0xFFFFFFFF 0x000000FF 0xFF7F7FFF]", () => new[] { (2, 2), (0, 0), (1, 2) }
            .Select(at => Utils.CreateColorWheelTexture(4, 4).GetPixel(at.Item1, at.Item2)).Select(pixel => Coarse(pixel).colorToHex())),
        ["one point on a sphere"] = ("[1,0,0]", () => Utils.PointsOnSphere(1)),
        ["points on a cap"] = ("30", () =>
            MathF.Round(Utils.PointsOnSphereSegment(200, 30, Vector3.Right).Max(at => at.Angle(Vector3.Right)))),

        ["first of the greatest"] = ("bb", () => GenericEnumerableExtensions.MaxBy(["a", "bb", "cc"], (string text) => text.Length)),
        ["greatest of none"] = ("ArgumentException", () => GenericEnumerableExtensions.MaxBy([], (string text) => text.Length)),
        ["runs"] = ("[[1 2] [4 5] [7]]", () => new[] { 1, 2, 4, 5, 7 }.PartitionByTwo((last, next) => next > last + 1)),
        ["duplicates"] = ("[a[0 2 5] b[1 4]]", () => "abacba".GetDuplicates().Select(entry => entry.Key + Show(entry.Value))),
        ["in all"] = ("[3 1]", () => new int[][] { [3, 1, 2, 1], [1, 3] }.IntersectAll()),
        ["in any"] = ("[1 2 3]", () => new int[][] { [1, 2], [2, 3], [3, 1] }.UnionAll()),
        ["shift"] = ("[[c a b] [b c a]]", () => new[] { Abc().Shift(true), Abc().Shift(false) }),
        ["shift nothing"] = ("ArgumentOutOfRangeException", () => new List<int>().Shift(true)),
        ["move up round the end"] = ("[c b a]", () => After(list => list.MoveElementUp(0))),
        ["add unique"] = ("[a b c d]", () => After(list => list.AddUniqueRange("cdd"))),
        ["shorten"] = ("[a]", () => After(list => list.AdjustSize(1, list.RemoveAt, () => list.Add('x')))),
        ["lengthen"] = ("[a b c x x]", () => After(list => list.AdjustSize(5, list.RemoveAt, () => list.Add('x')))),
        ["keep one"] = ("[[b] []]", () => new[] { Abc().RemoveAllExcept(1), Abc().RemoveAllExcept(5) }),
        ["number names"] = ("[a (1) b a (2) a (1)]", () => new List<string> { "a", "b", "a", "a (1)" }.Uniqify()),
        ["last ones"] = ("[[a b] [c] [a b c]]", () => new[]
        {
            GenericEnumerableExtensions.SkipLast(Abc(), 1), GenericEnumerableExtensions.TakeLast(Abc(), 1), Abc().Drop(-1),
        }),

        ["round"] = ("[1,2,4 -2,2,-3]", () =>
            new[] { new Vector3(0.49999997f, 2.5f, 3.5f).Round(), new Vector3(-1.5f, 2.4f, -2.6f).Round() }),
        ["round to steps"] = ("1,0,5", () => new Vector3(1.25f, 7, 6).RoundTo(0.5f, 0, 5)),
        ["signed angles"] = ("[90 -90 180]", () =>
            new[] { Vector2.Up, -Vector2.Up, -Vector2.Right }.Select(to => Vector2.Right.SignedAngle(to))),
        ["angle about an axis"] = ("-90", () => Vector3.Right.AngleSigned(Vector3.Up, Vector3.Back)),
        ["about equal"] = ("[False True True]", () => new Vector3[] { default, new(0, 3, 4), new(1, 1, 0) }.Select(v => v.ApproxEqual(v))),
        ["not about equal"] = ("False", () => Vector3.Right.ApproxEqual(new Vector3(1, 0.001f, 0))),
        ["foot on a line"] = ("5,0,0", () => new Vector3(5, 5, 0).GetClosestPointOnLine(Vector3.Zero, Vector3.Right)),
        ["corners"] = ("[-1,-2,-3 1,-2,-3 -1,-2,3 1,-2,3 -1,2,-3]", () => new Bounds(default, new Vector3(2, 4, 6)).GetVertices()[..5]),
        ["box round points"] = ("2,6,2", () => new Vector3[] { new(1, 5, 0), new(3, -1, 2) }.ToBounds().Size),
        ["volume"] = ("1", () => new Mesh
        {
            Vertices = [default, new(1, 0, 0), new(0, 2, 0), new(0, 0, 3)],
            Triangles = [0, 1, 2, 0, 2, 3, 0, 3, 1, 3, 2, 1],
        }.Volume()),
        ["curve of any degree"] = ("0.25,0.5,0.25", () => BezierCurve.GetPoint(0.5f, [Vector3.Right, Vector3.Up, Vector3.Forward])),

        ["colour bytes"] = ("[128 64 0 255]", () => ByteExtesnions.ColorToBytes(new Color(0.5f, 0.25f, 0, 1))),
        ["damaged count"] = ("ArgumentException", () => ByteExtesnions.ToVector3s([255, 255, 255, 127], 0, out _)),
        ["XML"] = ("[1 2]", () => Utils.FromXml<List<int>>(Utils.ToXml(new List<int> { 1, 2 }))),
        ["relative paths"] = ("[c/d.txt ../x/ my file.txt]", () => new[] { "/a/b/c/d.txt", "/a/x", "/a/b/my file.txt" }
            .Select(to => Utils.GetRelativePath(Path.GetFullPath("/a/b"), Path.GetFullPath(to)).Replace('\\', '/'))),
        ["inside a folder"] = ("[True False False True]", () => new[] { ("/a/b", "/a"), ("/a", "/a/"), ("/a2", "/a"), ("/a", "/") }
            .Select(pair => pair.Item1.IsSubPathOf(pair.Item2))),
        ["icons by category"] = ("59469", () => new GoogleIconPack
        {
            config = """{ "categories": [{ "icons": [{ "name": "3d_rotation", "codepoint": "e84d", "more": 1 }] }] }""",
        }.Icons["3d_rotation"]),
        ["icons by glyph"] = ("59392", () =>
            new FontelloIconPack { config = """{ "glyphs": [{ "css": "a", "code": 59392 }] }""" }.Icons["a"]),

        ["type names"] = ("[float[,] bool? Dictionary<string, List<int>> Double]", () => new[]
        {
            typeof(float[,]), typeof(bool?), typeof(Dictionary<string, List<int>>), typeof(double),
        }.Select(type => type.GetNiceName())),
        ["method name"] = ("[ext] Repeat(int count)", () => typeof(StringExtensions).GetMethod("Repeat")!.GetFullName()),
        ["inherited method"] = ("True", () =>
            typeof(Mesh).GetMethod("ToString")!.AreMethodsEqualForDeclaringType(typeof(Material).GetMethod("ToString")!)),
    };

    /// <summary>
    /// Only the keys are passed on, since they are plain strings that the test runner can display.
    /// A new entry in the table becomes a test case without further work.
    /// </summary>
    public static TheoryData<string> Names => [.. examples.Keys];

    [Theory]
    [MemberData(nameof(Names))]
    public void Helper_returns_the_known_result(string name)
    {
        var actual = "";
        // Show has to run inside the recorded action. Many examples return a lazy Select, whose
        // work happens only when Show walks through the items, so an exception might otherwise
        // escape from here.
        var error = Record.Exception(() => actual = Show(examples[name].Work()));
        // The exact type name is compared, so an ArgumentOutOfRangeException doesn't pass for an
        // expected ArgumentException. An unexpected exception appears in the failure message as
        // the actual result.
        Assert.Equal(examples[name].Expected, error?.GetType().Name ?? actual);
    }

    [Fact]
    public void Arrays_are_written_with_their_length_and_read_back()
    {
        Vector3[] positions = [new(1, 2, 3), new(-4, 5, 6)];
        Color[] colors = [new(0.5f, 0.25f, 0, 0.75f)];
        // The first 4 bytes are for the single int. Each array size includes 4 bytes for its
        // count, so two vectors take 4 + 2 * 12 = 28 bytes, and the empty int array still takes 4.
        var bytes = new byte[4 + ByteUtils.GetBytesInVector3Array(2) + ByteUtils.GetBytesInIntArray(0) + ByteUtils.GetBytesInColorArray(1)];
        // Each call moves this position past what it wrote or read, so the calls need no offsets
        // of their own.
        var at = 0;
        ByteUtils.Write(-2, bytes, ref at);
        ByteUtils.Write(positions, bytes, ref at);
        // An empty array in the middle shows that its count alone is enough to find the start of
        // the next one.
        ByteUtils.Write(Array.Empty<int>(), bytes, ref at);
        ByteUtils.Write(colors, bytes, ref at);

        // Fixes the layout and not just the round trip: the int -2, then the count 2, then the x
        // of the first vector, 1, each in 4 bytes with the lowest byte first. If this changes,
        // bytes written earlier can't be read any more.
        Assert.Equal("FEFFFFFF020000000000803F", Convert.ToHexString(bytes[..12]));
        // Reading starts over and must follow the order of writing, because the bytes don't say
        // which type comes next.
        at = 0;
        Assert.Equal(-2, ByteUtils.ReadInt(bytes, ref at));
        Assert.Equal(positions, ByteUtils.ReadVector3s(bytes, ref at));
        Assert.Empty(ByteUtils.ReadInts(bytes, ref at));
        Assert.Equal(colors, ByteUtils.ReadColors(bytes, ref at));
        // Ending exactly at the length shows that the size helpers, the writers and the readers
        // agree.
        Assert.Equal(bytes.Length, at);
    }

    /// <summary>
    /// A new list for each call, so that an example that changes its list can't affect another one.
    /// </summary>
    private static List<char> Abc() => [.. "abc"];

    /// <summary>
    /// For helpers that change a list in place and return nothing useful to show. MoveElementUp(0),
    /// for example, swaps the first of a, b, c with the last, and the changed list is shown as "[c
    /// b a]".
    /// </summary>
    private static List<char> After(Action<List<char>> change)
    {
        var list = Abc();
        change(list);
        return list;
    }

    /// <summary>
    /// Pixels of the colour wheel needn't hit the pure colours exactly, so each channel is rounded
    /// to 0, 0.5 or 1 before it is compared. Alpha isn't passed on, so the example says nothing
    /// about the alpha of the wheel.
    /// </summary>
    private static Color Coarse(Color color) => new(color.r.RoundTo(0.5f), color.g.RoundTo(0.5f), color.b.RoundTo(0.5f));

    /// <summary>
    /// The order of the cases matters: a string is also a sequence and would be listed letter by
    /// letter if it came after IEnumerable. Adding 0 turns a negative zero into a plain one, which
    /// would otherwise be written as "-0". Floats get at most three decimals and a point in any
    /// culture. Lists call Show for their items, so nested ones get nested brackets, and null
    /// becomes an empty text.
    /// </summary>
    private static string Show(object? value) => value switch
    {
        string text => text,
        float number => FormattableString.Invariant($"{number + 0f:0.###}"),
        Vector3 v => $"{Show(v.x)},{Show(v.y)},{Show(v.z)}",
        IEnumerable items => $"[{string.Join(' ', items.Cast<object?>().Select(Show))}]",
        _ => $"{value}",
    };
}
