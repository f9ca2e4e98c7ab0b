/*
 * Loads one scene after another into the same unseen window and yields the median time, the limit
 * and the allocated bytes of a frame. Measure is a lazy iterator: a scene is built only when the
 * caller asks for the next result, and the window lives until the enumeration ends. Most scenes
 * attach an EachFrame component that changes something in each update, so that the interface has
 * work to do. The comparison with the limit is left to the caller.
 */
using System.Diagnostics;
using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Scripting;
using Rollendra.Game.Tests.Scripting;
using Rollendra.Game.Ui;
using Rollendra.Tools.Galleries;
using Silk.NET.OpenGL;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Bench;

/// <summary>What the interface costs per frame at 1280 x 720, as the median of many frames.</summary>
internal static class InterfaceFigures
{
    private const int Frames = 300;

    /// <summary>
    /// The number after the name is the limit in milliseconds, and the action builds the scene when
    /// it is loaded. The countdown gives its label a size that follows the fraction of the second:
    /// at a time of 7.25 it is 400 * (1 - 0.25) = 300.
    /// </summary>
    private static readonly (string Name, float Milliseconds, Action Build)[] scenes =
    [
        ("running clock", 1.5f, () => Clock(Style.Clock, label => label.Text = Engine.App.Clock.Time.ToString("F1"))),
        ("countdown from size 400 to 0", 2,
            () => Clock(Style.Countdown, label => label.Size = 400 * (1 - (float)(Engine.App.Clock.Time % 1)))),
        ("gallery with 170 elements", 12, InterfaceGallery.Build),
        ("tree of 5,000 rows, scrolling", 8, ScrollingTree),
        ("script of 100 nodes, panning", 25, () => PanningScript(allInView: false)),
        ("the same with all in view", 25, () => PanningScript(allInView: true)),
    ];

    private sealed class EachFrame : Component
    {
        /// <summary>
        /// Empty at first, so that an update before a scene has set its own action does nothing.
        /// </summary>
        [NotStored] public Action Call = static () => { };

        protected override void Update() => Call();
    }

    private static void Clock(TextStyle style, Action<Label> change)
    {
        var label = Area().Named("Clock").OnLayer(UiLayer.Race).Add(Text("3", style, align: TextAlign.Center)).Fill();
        label.SceneObject.AddComponent<EachFrame>().Call = () => change(label);
    }

    private static void ScrollingTree()
    {
        var tree = Area().OnLayer(UiLayer.Race).Add(View<TreeView>(UiTheme.Editor)).At(Corner.Right, 0, 0, 400, 1400);
        tree.As<int>().Values.Value = Enumerable.Range(0, 5000).Select(number => new TreeViewNode<int>(number));
        // Adds up to 45,000 units over the 150 warm-up frames and the 300 measured ones.
        tree.SceneObject.AddComponent<EachFrame>().Call = () => tree.Scroller.Offset += new Engine.Maths.Vector2(0, 100);
    }

    /// <summary>
    /// The panning goes 3 units a frame to the right for 30 frames and back for 30, so the view
    /// strays by no more than 90 units and shows about the same nodes throughout.
    /// </summary>
    private static void PanningScript(bool allInView)
    {
        // Gives 99 nodes, each fed by the result of the one before it; with n0 they are 100.
        var chain = Enumerable.Range(1, 99).Select(i => $"n{i}:add n{i - 1}.result>n{i}.a");
        var graph = ScriptNotation.Parse("n0:add " + string.Join(' ', chain));
        // Ten nodes a row, with odd ones 40 lower or higher than even ones. Node 13 gets x = 3 *
        // 400 = 1200 and y = 1 * 280 + 40 = 320.
        foreach (var (i, node) in graph.Index()) node.Position = new Engine.Maths.Vector2(i % 10 * 400, i / 10 * 280 + i % 2 * 40);
        UiTheme.Editor.UseInScene();
        var board = Area().OnLayer(UiLayer.Race).Add(View<GraphEditorUi>()).Fill();
        board.OpenScript(new ScriptGraphEditor { Graph = graph });
        var content = board.GetComponentInChildren<CanvasNavigation>()!.content;
        if (!allInView) content.LocalScale = Engine.Maths.Vector3.One;
        // The nodes span 3600 by 2560 units, so this shifts the graph by half of its extent. The
        // offset is scaled because the content's position is in units of its parent.
        content.AnchoredPosition = new Engine.Maths.Vector2(-1800, -1280) * content.LocalScale.x;

        // Pans by whole pixels, as a mouse does.
        board.SceneObject.AddComponent<EachFrame>().Call = () =>
            content.Position += Engine.Maths.Vector3.Right * (Engine.App.Clock.Frame % 60 < 30 ? 3 : -3);
    }

    public static IEnumerable<(string Name, double Milliseconds, double Limit, long Bytes)> Measure()
    {
        using var window = UnseenWindow.Open();
        var loop = new FrameLoop();
        using var painter = new InterfacePainter(window.Gl);
        foreach (var (name, limit, build) in scenes)
        {
            SceneManager.Register(name, build);
            SceneManager.Load(name);
            var (time, bytes) = Measure(window, loop, painter);
            yield return (name, time, limit, bytes);
        }
    }

    private static (double Milliseconds, long Bytes) Measure(GameWindow window, FrameLoop loop, InterfacePainter painter)
    {
        // These frames aren't counted, so the costs of loading the scene and of its first frames
        // stay out of the median.
        for (var i = 0; i < 150; i++) Draw(window, loop, painter);
        var before = GC.GetAllocatedBytesForCurrentThread();
        var times = new double[Frames];
        for (var i = 0; i < Frames; i++) times[i] = Draw(window, loop, painter);
        var bytes = (GC.GetAllocatedBytesForCurrentThread() - before) / Frames;
        Array.Sort(times);
        return (times[Frames / 2], bytes);
    }

    private static double Draw(GameWindow window, FrameLoop loop, InterfacePainter painter)
    {
        window.Gl.Clear(ClearBufferMask.ColorBufferBit);
        // Waits for earlier graphics work, so that it isn't counted in this frame. The second
        // call, after painting, makes the time include the work of the graphics card.
        window.Gl.Finish();
        var start = Stopwatch.GetTimestamp();
        loop.Frame(1 / 60f);
        painter.Draw();
        window.Gl.Finish();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }
}
