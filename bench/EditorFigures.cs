/*
 * Runs the level editor with an unseen window and measures what an author would notice. Measure
 * creates one instance, records the memory growth from dragging a curve, then calls Work for 1,000
 * and for 5,000 blocks. Work writes a level, opens it and performs the actions in turn on the same
 * editor, so their order matters: each starts from the state that the previous one left. An action
 * is timed together with the frame drawn after it.
 */
using System.Diagnostics;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Tests.Editor;

namespace Rollendra.Bench;

/// <summary>How long an author waits in the level editor after each action, until the next frame is drawn.</summary>
internal sealed class EditorFigures : IDisposable
{
    private const int Repeats = 5;
    private const int DragFrames = 60;
    private const int FramesInMinute = 60 * 30;

    private readonly EditorRun editor = new();
    private readonly UnseenWindow window = new();

    private EditorFigures()
    {
        Quality.Level = QualityLevel.Medium;
        Frame();
    }

    private BuilderManager Builder => editor.Builder;

    public static List<(string Name, double Value, double Limit)> Measure()
    {
        using var figures = new EditorFigures();
        var (heap, process) = figures.DragCurve();
        return
        [
            ("editor, medium quality, managed memory after a minute of dragging a slide's curve, MB", heap, 50),
            ("the same, memory of the whole process, MB", process, 50),
            .. figures.Work(1000, open: 1.5, select: 50, drag: 25, command: 100, save: 100),
            .. figures.Work(5000, open: 3, select: 100, drag: 33, command: 250, save: 300),
        ];
    }

    public void Dispose()
    {
        window.Dispose();
        editor.Dispose();
    }

    /// <summary>Measures the editor with a level of that many blocks. The other parameters are the limits of the figures.</summary>
    private List<(string, double, double)> Work(int blocks, double open, double select, double drag, double command, double save)
    {
        var tree = BlockFigures.MakeTree(blocks);

        // Side by side, as in a real level. Overlapping blocks would mainly measure how often the same pixels are drawn.
        foreach (var (i, node) in tree.Children.SelectMany(part => part.Children).Index())
        {
            // Positions are 4 apart and the scales stay below that: at most 3.99 along x and, with
            // 5,000 blocks, 3.2 along z. Block 250 gets position 0,2.5,20 and scale 2.5,1,2.05.
            // The invariant format matters because a decimal comma would look like a separator.
            node.Item.Attributes["transform_0_position"] = FormattableString.Invariant($"{i % 50 * 4},{i % 7 * 0.5f},{i / 50 * 4}");
            node.Item.Attributes["transform_0_scale"] =
                FormattableString.Invariant($"{2 + i % 200 * 0.01f:0.##},1,{2 + i / 200 * 0.05f:0.##}");
        }

        tree.AddChild(new SerializedBlock { Name = "Start", ID = "Start" });
        // Has to be written before Builder.Reload below, whose time is the figure for opening.
        Builder.Level!.ResourceManager!.Write("block.json", tree);
        Context.Instance.LevelManager.Reload();

        var name = $"editor with {blocks:N0} blocks, ";
        // Shared by select and delete, so neither picks a block twice. With 1,000 blocks, 500 to
        // 504 are selected, 504 is then dragged, and 505 to 509 are deleted.
        var next = blocks / 2;
        return
        [
            (name + "open, s", Time(Builder.Reload) / 1000, open),
            (name + "select a block, ms", Median(Repeats, () => editor.Select($"Block {next++}")), select),
            (name + "a frame while dragging, ms", Drag(), drag),
            (name + "place, ms", Median(Repeats, () => editor.Place("Block")), command),
            (name + "duplicate, ms", Median(Repeats, Builder.DuplicatePrefab), command),
            (name + "delete, ms", Median(Repeats, () => Delete($"Block {next++}")), command),
            (name + "save, ms", Median(Repeats, () => Builder.SaveLevel()), save),
        ];
    }

    private void Delete(string block)
    {
        editor.Select(block);
        Builder.DeletePrefab();
    }

    private double Drag()
    {
        Builder.tools.FocusSelection();
        var before = editor.Selected!.Transform.Position;
        Mouse.MoveTo(Builder.tools.HandlePositions()["X"]);
        Mouse.Press(MouseButton.Left);
        var time = Median(DragFrames, () => Mouse.MoveTo(Mouse.Position + new Vector2(4, -3)));
        Mouse.Release(MouseButton.Left);
        // Lets the editor handle the released button before the position is checked. Had the mouse
        // missed the handle, the frames would be quick but meaningless, hence the exception.
        Frame();
        return editor.Selected!.Transform.Position != before ? time : throw new InvalidOperationException("Nothing was dragged.");
    }

    /// <summary>
    /// How many megabytes a minute of dragging a curve adds to the managed heap, and to the whole process with its libraries and driver.
    /// </summary>
    private (double Heap, double Process) DragCurve()
    {
        var curve = editor.Place("EasySlide").GetComponent<AutoBindFragment>()!.Attributes.First(attribute => attribute.Name == "Curve");
        // Draws the new slide once before the first reading, so that placing it doesn't count as
        // growth.
        Frame();
        var (heap, process) = Memory();
        for (var i = 0; i < FramesInMinute; i++)
        {
            var points = ((BezierCurve)curve.Value!).Points;
            // Adds up to 5.4 units over the 1,800 frames, since each round starts from the curve
            // assigned in the round before.
            points[^1].Position += Vector3.Right * 0.003f;
            curve.Value = new BezierCurve(points);
            Frame();
        }

        var after = Memory();
        return (after.Heap - heap, after.Process - process);

        static (double Heap, double Process) Memory()
        {
            // Otherwise memory that the runtime only holds in reserve would count as the game's.
            GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
            return (GC.GetTotalMemory(forceFullCollection: false) / 1e6, Environment.WorkingSet / 1e6);
        }
    }

    /// <summary>
    /// Runs the actions one after another and takes the middle of the sorted times: the third of 5,
    /// or the 31st of 60. A single slow run hardly affects it.
    /// </summary>
    private double Median(int times, Action action) => Enumerable.Range(0, times).Select(_ => Time(action)).Order().ElementAt(times / 2);

    private double Time(Action action)
    {
        var start = Stopwatch.GetTimestamp();
        action();
        Frame();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    /// <summary>
    /// Steps before drawing, so the picture can show what the action changed. Time reads the clock
    /// only after Finish has returned.
    /// </summary>
    private void Frame()
    {
        editor.Host.Step();
        window.Draw();
        window.Finish();
    }
}
