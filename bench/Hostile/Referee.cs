using System.Diagnostics;
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Tests.Limits;
using Rollendra.Game.Tests.Shell;
using Timer = System.Threading.Timer;

namespace Rollendra.Bench;

/// <summary>Plays a case, draws some of its frames, and reports what no level may do, such as slow frames or reading other files.</summary>
internal sealed class Referee : IDisposable
{
    /// <summary>The exit code of a process that has reported a fault and can't go on.</summary>
    public const int BrokenOff = 3;
    public const long MaxMemory = 1L << 30;

    private const double LongestFrame = 5;
    private const double SecondsBeforeAbort = 20;
    private const int Frames = 300;

    /// <summary>
    /// How many seconds the frames of a case may take in all. A level is unplayable if less than a tenth of them were played by then.
    /// </summary>
    private const double MaxPlayingSeconds = 8;

    private readonly string yard;
    private readonly Action<string> report;
    private readonly GameWindow window;
    private readonly WorldPainter painter;
    private readonly Timer watchdog;

    /// <summary>Measures the current frame; the watchdog reads it from its own thread.</summary>
    private volatile Stopwatch? frame;
    private (double Step, double Drawing) slowest;
    private long memory;

    /// <param name="yard">The folder that gets the data folder and, beside it, bait files that no level may read or change.</param>
    public Referee(string yard, Action<string> report)
    {
        this.yard = yard;
        this.report = report;
        Environment.CurrentDirectory = yard;
        window = UnseenWindow.Open();
        painter = new WorldPainter(window.Gl);
        watchdog = new Timer(_ => Watch(), null, 0, 50);
    }

    private string Data => Path.Combine(yard, "data");

    /// <summary>Memory that a case leaves behind counts for the next one too, as when a player opens one level after another.</summary>
    public CaseFigures Judge(HostileCase hostileCase, bool drawn)
    {
        if (Directory.Exists(Data)) Directory.Delete(Data, recursive: true);
        var outside = LayBaits();
        var before = Environment.WorkingSet;
        slowest = default;
        memory = 0;
        string[] switches = [];
        var delivery = Time(() => switches = hostileCase.Write(Data));
        if (hostileCase.IsDelivered) slowest.Step = delivery;
        using var errors = new RepeatedErrors();
        Play(switches, errors, drawn, hostileCase.Visit);

        // The game does this too on its way back to the menu. Otherwise writing the next case would add to this one's memory.
        slowest.Step = Math.Max(slowest.Step, Time(MemoryTrimmer.Clear));
        if (Math.Max(slowest.Step, slowest.Drawing) > LongestFrame)
            report($"slow frame: {slowest.Step:0.0} s, drawing {slowest.Drawing:0.0} s");
        if (memory > MaxMemory) report($"memory: {memory >> 20} MB");
        foreach (var error in errors.Repeated.Take(3)) report($"frame after frame: {error}");
        if (hostileCase.IsHonest && errors.All.FirstOrDefault() is { } first) report($"an honest level: {first}");
        foreach (var file in LookOutside().Except(outside).Concat(outside.Except(LookOutside()))) report($"touched outside: {file}");
        return new CaseFigures(slowest.Step, slowest.Drawing, memory >> 20, before >> 20);
    }

    private void Play(string[] switches, RepeatedErrors errors, bool drawn, Action<Visitor>? visit)
    {
        using var run = new GameRun(Data, switches);
        Subsystems.Register();
        run.Host.SkipBudgetPerFrame = TimeSpan.FromSeconds(GameApp.MaxCatchUpTime);

        // The level is built in the last of these frames.
        slowest.Step = Math.Max(slowest.Step, Time(() => run.RunTo(LevelScene.Name)));
        for (var i = 0; i < Frames && GameManager.Instance is not { Loaded: true }; i++) Step();
        visit?.Invoke(new Visitor(Data, Step, Look));

        var all = Stopwatch.StartNew();
        var played = 0;
        for (; played < Frames && all.Elapsed.TotalSeconds < MaxPlayingSeconds; played++)
        {
            Step();
            if (played > 0 || !drawn) continue;
            Look();
            all.Restart();
        }

        if (played < Frames / 10) report($"unplayable: {played} frames in {all.Elapsed.TotalSeconds:0} s");
        if (drawn) Draw(QualityLevel.Medium);
        if (drawn) Draw(QualityLevel.Low);

        // Leaving the level is a frame too.
        slowest.Step = Math.Max(slowest.Step, Time(() => SceneManager.Unload(SceneManager.Active)));

        void Look()
        {
            Draw(QualityLevel.High);

            // Waits for a huge stage to be gathered in the background. A real window would go on drawing meanwhile.
            Background.Finish();
            Draw(QualityLevel.High);
        }

        void Step()
        {
            errors.NextFrame();
            slowest.Step = Math.Max(slowest.Step, Time(() => run.Host.Step()));
        }
    }

    private void Draw(QualityLevel quality) => slowest.Drawing = Math.Max(slowest.Drawing, Time(() =>
    {
        Quality.Level = quality;
        painter.Draw();
        window.Gl.Finish();
    }));

    private double Time(Action work)
    {
        var watch = Stopwatch.StartNew();
        frame = watch;
        work();
        frame = null;
        return watch.Elapsed.TotalSeconds;
    }

    private void Watch()
    {
        memory = Math.Max(memory, Environment.WorkingSet);
        var seconds = frame?.Elapsed.TotalSeconds ?? 0;
        if (seconds < SecondsBeforeAbort && memory < MaxMemory * 1.5) return;
        watchdog.Change(Timeout.Infinite, Timeout.Infinite);
        report($"broken off after {seconds:0} s in one frame, at {memory >> 20} MB");
        Environment.Exit(BrokenOff);
    }

    /// <summary>
    /// Creates the baits with a last access before their last change, since some file systems record a read only in this case.
    /// </summary>
    private List<string> LayBaits()
    {
        foreach (var bait in new[] { "bait.png", "bait.json", "bait.ogg", "bait.glb" }.Select(name => Path.Combine(yard, name)))
        {
            File.WriteAllText(bait, "{}");
            File.SetLastAccessTimeUtc(bait, DateTime.UnixEpoch);
        }

        return LookOutside();
    }

    private List<string> LookOutside() =>
    [
        .. new DirectoryInfo(yard).EnumerateFileSystemInfos().Where(entry => entry.FullName != Data)
            .Select(entry => $"{entry.Name} {entry.LastAccessTimeUtc:O} {entry.LastWriteTimeUtc:O}"),
    ];

    public void Dispose()
    {
        watchdog.Dispose();
        painter.Dispose();
        window.Dispose();
    }
}
