/*
 * Supplies the benchmark figures, each a label, a measured value and a limit. A caller picks an
 * entry of Groups, invokes its delegate and enumerates the result. The private methods here are
 * iterators, so a measurement runs only when the enumeration reaches it, and a failure surfaces
 * there too. Labels such as "the same" refer to the figure before them, so the order of the yields
 * has to be kept.
 */
using Figures = System.Collections.Generic.IEnumerable<(string Name, double Value, double Limit)>;

namespace Rollendra.Bench;

/// <summary>Everything that is measured, with its limit, in groups that can be asked for by name.</summary>
internal static class AllFigures
{
    /// <summary>
    /// Holds delegates, not results, so building this table measures nothing. The editor's entry
    /// differs from the iterators here: it returns a finished list, so calling its delegate already
    /// does all of its work.
    /// </summary>
    public static readonly (string Name, Func<Figures> Measure)[] Groups =
    [
        ("start", Start),
        ("race", Race),
        ("heaviest", Heaviest),
        ("data", Data),
        ("physics", Physics),
        ("crowd", Crowd),
        ("drawing", Drawing),
        ("interface", Interface),
        ("menu", MenuFigures.Measure),
        ("editor", EditorFigures.Measure),
    ];

    private static Figures Start()
    {
        yield return ("program start to the first level's countdown, ./play's build, s", StartFigures.OfPlay(), 2);
        yield return ("the same, the published build, s", StartFigures.OfPublished(), 1.3);
    }

    private static Figures Race()
    {
        yield return ("from the restart key to the countdown, s", RaceFigures.Restart(), 0.5);
        var (minute, bytes) = RaceFigures.PlayMinute();
        yield return ("a race of 60 s played without a window, s", minute, 0.5);
        yield return ("memory allocated in a steady race frame, bytes", bytes, 1024);
        yield return ("the same with recording, enemies and a script running, bytes", CrowdFigures.BytesOfRace(), 1024);
        yield return ("frame of the first level, one view, ms", RaceFigures.DrawFrame(1), 33);
        yield return ("frame of the first level, four views, ms", RaceFigures.DrawFrame(4), 50);
        var (recording, saving) = RaceFigures.Record();
        yield return ("memory that recording four balls adds to a frame, bytes", recording, 0);
        yield return ("saving a minute of four balls holds the game up, ms", saving, 5);
        yield return ("frame of an arena with four live cards, medium quality, ms", RaceFigures.DrawArena(), 25);
    }

    private static Figures Heaviest()
    {
        // The median and the slowest frame below both come from this one run. Find simulates whole
        // races, so its result is kept instead of being asked for twice.
        var (level, times) = HeaviestFigures.Find(players: 1);
        yield return ($"frame of the heaviest level ({level}), medium quality, one view, ms", HeaviestFigures.Median(times), 16);
        yield return ("the same, slowest frame in a minute, ms", times.Max(), 50);
        (level, times) = HeaviestFigures.Find(players: 4);
        yield return ($"frame of the heaviest level ({level}), medium quality, four views, ms", HeaviestFigures.Median(times), 25);
    }

    private static Figures Data()
    {
        yield return ("looking for old data among 1,000 current levels, s", DataFigures.MigrateCurrent(), 0.1);
        yield return ("loading 100 campaigns with 1,000 levels, s", DataFigures.LoadCatalogue(), 1.5);
        // The cold figure depends on what the process has done before: a method that an earlier
        // measurement has already compiled is not compiled again here.
        var (cold, warm) = BlockFigures.LoadLevel(1000);
        yield return ("loading a level of 1,000 blocks, cold, s", cold, 0.15);
        yield return ("loading a level of 1,000 blocks, warm, s", warm, 0.08);
        yield return ("reading and writing a block tree of 10,000 nodes, s", BlockFigures.StoreTree(10_000), 0.2);
        yield return ("a million curve evaluations, s", TrackFigures.EvaluateCurve(1_000_000), 0.3);
        yield return ("building a slide of 64 segments, ms", TrackFigures.BuildSlide(64), 2);
        // The limit is a hundredth of the first build's, 0.02 ms against 2 ms, so a repeat that
        // did the full work again would stand out.
        yield return ("building the same slide again, ms", TrackFigures.BuildAgain(64), 0.02);
    }

    private static Figures Physics()
    {
        // The first run of all is slower than any later one, so it does not count.
        PhysicsFigures.StepWithMarbles(4);
        var four = PhysicsFigures.StepWithMarbles(4);
        yield return ("physics step, 4 marbles on 1,000 blocks, ms", four, 0.02);
        yield return ("physics step, 100 marbles on 1,000 blocks, ms", PhysicsFigures.StepWithMarbles(100), 0.3);
        // Only the difference counts: if a step takes 0.015 ms without the triangles and 0.115 ms
        // with them, the figure is 0.1 ms. Noise between the two runs can even make it negative.
        yield return ("200,000 ground triangles add to a step, ms", PhysicsFigures.StepWithMarbles(4, 200_000) - four, 0.15);
        yield return ("physics step, 100 marbles in a heap, ms", PhysicsFigures.StepWithHeap(), 1.5);
        yield return ("colliders of 1,000 blocks taken in, ms", PhysicsFigures.TakeInBlocks(), 20);
    }

    private static Figures Crowd()
    {
        var (time, bytes, mean) = CrowdFigures.Step(enemies: 50, movers: 200);
        yield return ("a step with 50 enemies and 200 moving blocks, ms", time, 1);
        // Step reports the value at index 990 of 1,000 sorted frames, so up to nine frames may
        // allocate without breaking the limit of 0. They show only in the mean, which has its own
        // limit.
        yield return ("the same, bytes allocated in a steady frame", bytes, 0);
        yield return ("the same, bytes allocated in the mean of all frames", mean, 1024);
        var scripts = ScriptFigures.Frame(1000);
        yield return ("1,000 blocks with a frame script of ten nodes, a frame, ms", scripts.Time, 2);
        yield return ("the same, bytes allocated", scripts.Bytes, 1024);
    }

    private static Figures Drawing()
    {
        var drop = DrawingFigures.LookTrack("drop");
        yield return ("frame on the look track, lowest quality, one view, ms", drop.Time, 33);
        yield return ("frame on the look track, lowest quality, four views, ms", DrawingFigures.LookTrack("split").Time, 50);
        yield return ("memory allocated in a frame with its drawing, bytes", drop.Memory, 1024);
        yield return ("draw calls for 1,000 blocks", DrawingFigures.Blocks(1000).Calls, 150);
    }

    private static Figures Interface()
    {
        // Each measured case brings its own limit for the time, while allocated bytes have the
        // same limit of 1,024 throughout.
        foreach (var (name, time, limit, allocated) in InterfaceFigures.Measure())
        {
            yield return ($"interface frame, {name}, ms", time, limit);
            yield return ("the same, bytes allocated", allocated, 1024);
        }
    }
}
