using System.Diagnostics;
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;

namespace Rollendra.Bench;

/// <summary>How much time and memory a race in the first level and a match in the first arena take.</summary>
internal static class RaceFigures
{
    public const string FirstLevel = "Colors/Blue A";
    private const string FirstArena = "Colors/Blue Arena";
    private const float LongestLoading = 60;

    /// <summary>Seconds from the restart key to the countdown.</summary>
    public static double Restart()
    {
        const int restarts = 5;
        var times = new double[restarts];
        InWindow(FirstLevel, 1, (window, loop) =>
        {
            PlayUntil(window, loop, CountsDown);
            for (var i = 0; i < restarts; i++)
            {
                var before = GameManager.Instance;
                var begun = Clock.RealTime;
                PlayUntil(window, loop, () => Clock.RealTime > begun + 1);
                var pressed = Stopwatch.GetTimestamp();
                Keyboard.Press(KeyCode.Backspace);
                Keyboard.Release(KeyCode.Backspace);
                PlayUntil(window, loop, () => !ReferenceEquals(before, GameManager.Instance) && CountsDown());
                times[i] = Stopwatch.GetElapsedTime(pressed).TotalSeconds;
            }
        });
        Array.Sort(times);
        return times[restarts / 2];
    }

    public static bool CountsDown() => SceneManager.Find<CountDown>()?.GetComponentInChildren<Label>() is { Text.Length: > 0 };

    /// <summary>The seconds that it takes to simulate a minute of racing without a window, and the bytes that a frame allocates.</summary>
    public static (double Seconds, double Bytes) PlayMinute()
    {
        using var data = new DataFolder();
        using var host = new HeadlessHost();
        BeginRace(host, 1);

        var before = GC.GetAllocatedBytesForCurrentThread();
        var start = Stopwatch.GetTimestamp();
        host.Step(20);
        var bytes = GC.GetAllocatedBytesForCurrentThread() - before;

        // These frames don't count for the bytes: the time may run out, and building the results page allocates memory.
        host.Step(40);
        return (Stopwatch.GetElapsedTime(start).TotalSeconds, bytes / (20 / host.FrameLength));
    }

    /// <summary>The bytes that recording four balls adds to a frame, and the milliseconds for which saving them blocks the game.</summary>
    public static (double Bytes, double Saving) Record()
    {
        using var data = new DataFolder();
        using var host = new HeadlessHost();
        BeginRace(host, 4);
        var replays = SceneManager.Find<RecordReplaySystem>()!;
        var added = BytesOfSteps(host, replays.Record);

        replays.StartRecording();
        host.Step(60);
        var start = Stopwatch.GetTimestamp();
        replays.EndRecording();
        return (added, Stopwatch.GetElapsedTime(start).TotalMilliseconds);
    }

    public static double DrawFrame(int players) => DrawFrame(FirstLevel, players, QualityLevel.Low);

    /// <summary>Four balls fight, and each player's score card shows a live picture of the ball.</summary>
    public static double DrawArena() => DrawFrame(FirstArena, 4, QualityLevel.Medium);

    /// <summary>
    /// The bytes that a component adds to a frame. It's switched off in every second frame, so that whatever else the balls do cancels out.
    /// </summary>
    private static double BytesOfSteps(HeadlessHost host, Component component)
    {
        const int frames = 500;
        var added = 0L;
        host.Step(10);
        for (var i = 0; i < 2 * frames; i++)
        {
            component.Enabled = i % 2 == 0;
            var before = GC.GetAllocatedBytesForCurrentThread();
            host.Step();
            added += (GC.GetAllocatedBytesForCurrentThread() - before) * (component.Enabled ? 1 : -1);
        }

        return Math.Max(0, added / frames);
    }

    private static void BeginRace(HeadlessHost host, int players)
    {
        Start(players);
        var ready = host.StepUntil(() => GameManager.Instance is { Loaded: true }, LongestLoading);
        if (!ready) throw new InvalidOperationException("The first level did not load.");
        host.Step(5);
        RollAbout();
    }

    /// <summary>The median time of a frame at 1280 x 720, drawn by this machine's renderer.</summary>
    private static double DrawFrame(string level, int players, QualityLevel quality)
    {
        const int frames = 120;
        const int countdown = 300;
        const float length = 1 / 60f;
        var times = new double[frames];
        InWindow(level, players, (window, loop) =>
        {
            Quality.Level = quality;
            for (var i = -countdown; i < frames; i++)
            {
                if (i == 0) RollAbout();
                var start = Stopwatch.GetTimestamp();
                loop.Frame(length);
                window.Gl.Finish();
                if (i >= 0) times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            }
        });
        Array.Sort(times);
        return times[frames / 2];
    }

    /// <summary>
    /// Steers all balls against the rim behind the start, so that they keep moving but neither fall out of the level nor finish it.
    /// </summary>
    public static void RollAbout()
    {
        foreach (var ball in SceneManager.FindAll<HumanController>())
        {
            ball.Enabled = false;
            ball.Direction = Vector3.Back;
        }
    }

    public static void Start(int players, string level = FirstLevel)
    {
        LoadDependencies.Loaded = false;
        StartOptions.Current = StartOptions.Read(["--level", level, "--players", players.ToString()]);
        Subsystems.Register();
        SceneManager.Load(StartScene.Name);
    }

    public static void InWindow(string level, int players, Action<GameWindow, FrameLoop> measure)
    {
        using var data = new DataFolder();
        using var unseen = new UnseenWindow();
        var loop = new FrameLoop { Draw = unseen.Draw };
        Start(players, level);
        PlayUntil(unseen.Window, loop, static () => GameManager.Instance is { Loaded: true });
        measure(unseen.Window, loop);
        FrameLoop.End();
    }

    /// <summary>Plays in real time until the condition holds.</summary>
    private static void PlayUntil(GameWindow window, FrameLoop loop, Func<bool> condition)
    {
        var start = Stopwatch.GetTimestamp();
        var last = start;
        while (!condition())
        {
            var now = Stopwatch.GetTimestamp();
            loop.Frame((float)Stopwatch.GetElapsedTime(last, now).TotalSeconds);
            window.Gl.Finish();
            last = now;
            if (Stopwatch.GetElapsedTime(start).TotalSeconds > LongestLoading)
                throw new InvalidOperationException("The level did not load.");
        }
    }

    public sealed class DataFolder : IDisposable
    {
        private readonly string before = Application.DataFolder;
        private readonly string folder = Directory.CreateTempSubdirectory("rollendra").FullName;

        public DataFolder() => Application.UseDataFolder(folder);

        public void Dispose()
        {
            Background.Finish();
            Application.UseDataFolder(before);
            Directory.Delete(folder, recursive: true);
        }
    }
}
