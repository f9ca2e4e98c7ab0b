using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Tweens;

/// <summary>Which time moves a tween on.</summary>
public enum TweenClock { Game, Real, Physics }

/// <summary>What a new pass does: begin again, or go back the way it came.</summary>
public enum TweenLoop { Restart, Yoyo }

/// <summary>
/// A change over time. It starts playing by itself and is discarded at its end, unless <see cref="Keep"/> was called: then it can be
/// played again in both directions.
/// </summary>
public abstract class Tween
{
    private const int MaxPassesPerFrame = 1000;

    /// <summary>In passes. If rounding leaves less than this to the end of a pass, the pass counts as complete.</summary>
    private const double Rounding = 1e-9;

    /// <summary>The tweens that are playing. A paused one isn't held here, so it can be garbage collected.</summary>
    private static readonly List<Tween> playing = [];

    private EngineObject? target;
    private TweenLoop loopKind;
    private int loops = 1;
    private float delay;

    /// <summary>Seconds since the start of the first pass; below 0 during the delay.</summary>
    private double time;

    /// <summary>1 forwards, -1 backwards.</summary>
    private int direction = 1;
    private bool keeps;

    /// <summary>Whether a sequence plays this tween.</summary>
    private bool nested;

    /// <summary>Whether the tween is in the list of those that are playing.</summary>
    private bool listed;
    private bool started;
    private TaskCompletionSource? finished;
    private Action? onStart, onStep, onComplete;

    protected Tween() => IsPlaying = true;

    /// <summary>One pass, in seconds.</summary>
    public abstract float Length { get; }

    public TweenClock Clock { get; private set; } = TweenClock.Game;

    public bool IsPlaying
    {
        get;
        private set
        {
            field = value;
            if (!value || listed || nested) return;
            listed = true;
            playing.Add(this);
        }
    }

    /// <summary>False once the tween was discarded; it can't be played any more.</summary>
    public bool IsAlive { get; private set; } = true;

    /// <summary>The length of all passes together, in seconds; infinite if the tween loops for ever.</summary>
    public double TotalLength => loops < 0 ? double.PositiveInfinity : (double)Length * loops;

    /// <summary>The fraction of all passes that is done, from 0 to 1.</summary>
    public float Progress => TotalLength > 0 ? (float)(Math.Max(0, time) / TotalLength) : started ? 1 : 0;

    protected Ease Curve { get; private set; } = Ease.Unset;

    public static Tween To(Func<float> get, Action<float> set, float end, float seconds) =>
        new ValueTween<float>(get, set, end, seconds, static (a, b, t) => a + (b - a) * t);

    public static Tween To(Func<Vector2> get, Action<Vector2> set, Vector2 end, float seconds) =>
        new ValueTween<Vector2>(get, set, end, seconds, static (a, b, t) => a + (b - a) * t);

    public static Tween To(Func<Vector3> get, Action<Vector3> set, Vector3 end, float seconds) =>
        new ValueTween<Vector3>(get, set, end, seconds, static (a, b, t) => a + (b - a) * t);

    public static Tween To(Func<Color> get, Action<Color> set, Color end, float seconds) =>
        new ValueTween<Color>(get, set, end, seconds, static (a, b, t) => a + (b - a) * t);

    /// <summary>Calls the setter with the fraction that is done, from 0 to 1.</summary>
    public static Tween Run(Action<float> set, float seconds) => To(() => 0, set, 1, seconds);

    public static Sequence Sequence() => new();

    /// <summary>Ends the tween without any calls when the owner is destroyed.</summary>
    public Tween OwnedBy(EngineObject owner)
    {
        target = owner;
        return this;
    }

    public Tween Eased(Ease ease)
    {
        Curve = ease;
        return this;
    }

    /// <param name="count">-1 goes on for ever.</param>
    public Tween Loops(int count, TweenLoop kind = TweenLoop.Restart)
    {
        loops = count == 0 ? 1 : count;
        loopKind = kind;
        return this;
    }

    public Tween Delayed(float seconds)
    {
        delay = seconds;
        time = -seconds;
        return this;
    }

    public Tween On(TweenClock clock)
    {
        Clock = clock;
        return this;
    }

    /// <summary>Keeps the tween alive at its end, so that it can be played again or backwards.</summary>
    public Tween Keep()
    {
        keeps = true;
        return this;
    }

    public Tween Paused()
    {
        IsPlaying = false;
        return this;
    }

    /// <summary>Once, when the delay is over.</summary>
    public Tween OnStart(Action call)
    {
        onStart += call;
        return this;
    }

    /// <summary>After each completed pass.</summary>
    public Tween OnStep(Action call)
    {
        onStep += call;
        return this;
    }

    /// <summary>At the end of the last pass, played forwards.</summary>
    public Tween OnComplete(Action call)
    {
        onComplete += call;
        return this;
    }

    /// <summary>Done when the tween has completed or was killed.</summary>
    public Task Finished
    {
        get
        {
            if (!IsAlive) return Task.CompletedTask;
            return (finished ??= new TaskCompletionSource()).Task;
        }
    }

    public void Pause() => IsPlaying = false;

    public void Play() => IsPlaying = IsAlive;

    public void PlayForward()
    {
        direction = 1;
        IsPlaying = IsAlive && (time < TotalLength || !started);
    }

    /// <summary>Back to the beginning from where it is now.</summary>
    public void PlayBackwards()
    {
        direction = -1;
        IsPlaying = IsAlive && time > 0;
    }

    /// <summary>Jumps to the end without any calls on the way. An endless tween goes to the time at which its first pass ends.</summary>
    public void Complete()
    {
        if (!IsAlive) return;
        Seek(double.IsFinite(TotalLength) ? TotalLength : Length, calls: false);
        Finish();
    }

    /// <summary>Jumps to the beginning without any calls on the way, and stops there.</summary>
    public void Rewind()
    {
        if (!IsAlive) return;
        if (started) Seek(0, calls: false);
        time = -delay;
        direction = 1;
        IsPlaying = false;
    }

    public void Restart()
    {
        Rewind();
        IsPlaying = IsAlive;
    }

    public void Kill()
    {
        if (!IsAlive) return;
        Discard();
        finished?.TrySetResult();
    }

    private void Discard() => IsAlive = IsPlaying = false;

    private void Finish()
    {
        IsPlaying = false;
        if (!keeps && !nested) Discard();
        finished?.TrySetResult();
        finished = null;
    }

    /// <summary>Reads the start value. Called once, before the first value is set.</summary>
    protected abstract void Begin();

    /// <summary>
    /// Shows the state after a number of seconds of a pass. A negative number means the state before the pass: a tween of length 0 has no
    /// other time for it.
    /// </summary>
    protected abstract void Show(float secondsOfPass, bool calls);

    /// <summary>Called when a new pass begins again from the start.</summary>
    protected virtual void BeginPassAnew() { }

    internal void Nest()
    {
        nested = true;
        playing.Remove(this);
    }

    internal double LengthWithDelay => delay + TotalLength;

    internal bool IsDone => started && time >= TotalLength;

    /// <summary>Used by the sequence that contains this tween, which decides its time. Below 0 the tween is undone.</summary>
    internal void SeekFromStart(double seconds, bool calls)
    {
        var newTime = Math.Min(seconds - delay, TotalLength);
        if (newTime < 0 && !started) return;
        var wasDone = IsDone;

        // Only a tween of length 0 needs a time below 0, to show the state before it; see Show.
        Seek(Length > 0 ? Math.Max(0, newTime) : newTime, calls);
        if (calls && !wasDone && IsDone) onComplete?.Invoke();
    }

    /// <summary>Moves to a point of the timeline; what lies between is played through, with its calls if wanted.</summary>
    private void Seek(double to, bool calls)
    {
        if (!started)
        {
            started = true;
            time = 0;
            Begin();
            if (calls) onStart?.Invoke();
        }

        var length = (double)Length;
        if (length <= 0)
        {
            time = Math.Min(to, 0);
            Show((float)time, calls);
            if (calls && time >= 0) onStep?.Invoke();
            return;
        }

        if (to > time) PassForwards(to, length, calls);
        time = to;
        Show(SecondsOfPass(to, length), calls);
    }

    /// <summary>Completes the passes that end before a point of the timeline.</summary>
    private void PassForwards(double to, double length, bool calls)
    {
        var pass = (long)Math.Floor(time / length + Rounding);
        var lastPass = (long)Math.Floor(to / length + Rounding);

        // After a very long frame, only one pass is completed.
        if (lastPass - pass > MaxPassesPerFrame) pass = lastPass - 1;
        for (; pass < lastPass; pass++)
        {
            Show(RunsBackwards(pass) ? 0 : (float)length, calls);
            if (calls) onStep?.Invoke();
            if (!IsAlive) return;
            var hasNextPass = loops < 0 || pass + 1 < loops;
            if (hasNextPass && loopKind == TweenLoop.Restart) BeginPassAnew();
        }
    }

    /// <summary>How far the pass at a point of the timeline has got. A pass that runs backwards counts from its end.</summary>
    private float SecondsOfPass(double time, double length)
    {
        var pass = Math.Floor(time / length + Rounding);
        if (loops > 0 && pass >= loops) pass = loops - 1;
        var seconds = Math.Clamp(time - pass * length, 0, length);
        return (float)(RunsBackwards(pass) ? length - seconds : seconds);
    }

    private bool RunsBackwards(double pass) => loopKind == TweenLoop.Yoyo && pass % 2 == 1;

    /// <summary>Moves the tween on by some seconds, and finishes it at its end.</summary>
    private void Advance(float delta)
    {
        if (target is not null && !target.IsAlive)
        {
            Discard();
            return;
        }

        var to = time + delta * direction;
        var isDelayed = to < 0 && direction > 0;
        if (isDelayed)
        {
            time = to;
            return;
        }

        // An endless tween of length 0 would never finish its passes within a frame, so it makes one in each frame.
        if (Length <= 0 && loops < 0)
        {
            Seek(0, calls: true);
            return;
        }

        Seek(Math.Clamp(to, 0, TotalLength), calls: true);
        if (!IsAlive) return;
        if (direction > 0 && time >= TotalLength)
        {
            Finish();
            onComplete?.Invoke();
        }
        else if (direction < 0 && time <= 0)
        {
            IsPlaying = false;
        }
    }

    /// <summary>Moves all tweens of a clock on.</summary>
    internal static void Advance(TweenClock clock, float delta)
    {
        if (delta <= 0) return;

        // Tweens that are made during this loop start with the next call.
        var count = playing.Count;
        for (var i = 0; i < count; i++)
        {
            var tween = playing[i];
            if (!tween.IsPlaying || tween.Clock != clock) continue;
            try
            {
                tween.Advance(delta);
            }
            catch (Exception error)
            {
                tween.Discard();
                EngineLog.Exception(error, tween.target);
            }
        }

        foreach (var tween in playing) tween.listed = tween.IsPlaying;
        playing.RemoveAll(static tween => !tween.listed);
    }

    internal static void Clear()
    {
        foreach (var tween in playing) tween.Discard();
        playing.Clear();
    }
}
