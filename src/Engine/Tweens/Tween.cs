using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Tweens;

/// <summary>The clock that advances a tween. Tweens on the physics clock advance in each physics step.</summary>
public enum TweenClock { Game, Real, Physics }

/// <summary>How a tween repeats: Restart begins each loop at the start value, Yoyo plays every second loop backwards.</summary>
public enum TweenLoop { Restart, Yoyo }

/// <summary>
/// Changes a value over time. A tween starts by itself, and can't be used any more after its end unless <see cref="Keep"/> was called.
/// </summary>
public abstract class Tween
{
    private const int MaxLoopsPerFrame = 1000;

    /// <summary>A loop counts as complete if less than this fraction of it is left, because that is a rounding error.</summary>
    private const double Rounding = 1e-9;

    /// <summary>The tweens that are playing. Paused ones aren't in the list, so that they can be garbage collected.</summary>
    private static readonly List<Tween> playing = [];

    private EngineObject? owner;
    private TweenLoop loopKind;
    private int loopCount = 1;
    private float delay;

    /// <summary>Seconds since the start of the first loop. Negative during the delay.</summary>
    private double time;

    /// <summary>1 forwards, -1 backwards.</summary>
    private int direction = 1;
    private bool keeps;

    /// <summary>True if the tween is part of a sequence.</summary>
    private bool nested;

    /// <summary>True if the tween is in the list <see cref="playing"/>.</summary>
    private bool listed;
    private bool started;
    private TaskCompletionSource? finished;
    private Action? onStart, onStep, onComplete;

    protected Tween() => IsPlaying = true;

    /// <summary>Length of one loop, in seconds.</summary>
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

    /// <summary>False after the tween was discarded. It can't be played any more then.</summary>
    public bool IsAlive { get; private set; } = true;

    /// <summary>The length of all loops together, in seconds; infinite if the tween loops for ever.</summary>
    public double TotalLength => loopCount < 0 ? double.PositiveInfinity : (double)Length * loopCount;

    /// <summary>The fraction of all loops that is done, from 0 to 1.</summary>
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

    /// <summary>Calls the setter with a number that goes from 0 to 1. Its speed depends on the ease, as for all tweens.</summary>
    public static Tween Run(Action<float> set, float seconds) => To(() => 0, set, 1, seconds);

    public static Sequence Sequence() => new();

    /// <summary>Stops the tween when the owner is destroyed. OnStep and OnComplete callbacks aren't invoked then.</summary>
    public Tween OwnedBy(EngineObject owner)
    {
        this.owner = owner;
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
        loopCount = count == 0 ? 1 : count;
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

    /// <summary>Keeps the tween usable after its end. It can then be played again, or backwards.</summary>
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

    /// <summary>Adds a callback that is invoked once, when the delay is over.</summary>
    public Tween OnStart(Action call)
    {
        onStart += call;
        return this;
    }

    /// <summary>Adds a callback that is invoked after each completed loop.</summary>
    public Tween OnStep(Action call)
    {
        onStep += call;
        return this;
    }

    /// <summary>Adds a callback that is invoked when the tween reaches its end. Playing backwards never invokes it.</summary>
    public Tween OnComplete(Action call)
    {
        onComplete += call;
        return this;
    }

    /// <summary>Completes when the tween has reached its end or was killed.</summary>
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

    /// <summary>Plays the tween backwards from its current time.</summary>
    public void PlayBackwards()
    {
        direction = -1;
        IsPlaying = IsAlive && time > 0;
    }

    /// <summary>Seeks to the end without invoking callbacks. An endless tween goes to the end of its first loop.</summary>
    public void Complete()
    {
        if (!IsAlive) return;
        Seek(double.IsFinite(TotalLength) ? TotalLength : Length, withCallbacks: false);
        Finish();
    }

    /// <summary>Seeks to the beginning without invoking callbacks, and stops there.</summary>
    public void Rewind()
    {
        if (!IsAlive) return;
        if (started) Seek(0, withCallbacks: false);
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
    /// Shows the state at a time within the current loop. A tween of length 0 shows its end state at time 0, and its start state at any
    /// negative time.
    /// </summary>
    protected abstract void Show(float secondsInLoop, bool withCallbacks);

    /// <summary>Called before each further loop of a tween with <see cref="TweenLoop.Restart"/>.</summary>
    protected virtual void RestartLoop() { }

    internal void Nest()
    {
        nested = true;
        playing.Remove(this);
    }

    internal double LengthWithDelay => delay + TotalLength;

    internal bool IsDone => started && time >= TotalLength;

    /// <summary>Called by the sequence that contains this tween. A negative time undoes the tween.</summary>
    /// <param name="seconds">Time since the beginning of the delay.</param>
    internal void SeekWithDelay(double seconds, bool withCallbacks)
    {
        var newTime = Math.Min(seconds - delay, TotalLength);
        if (newTime < 0 && !started) return;
        var wasDone = IsDone;

        // Time 0 shows the start state. Only a tween of length 0 needs negative times for that, because it shows its end state at 0.
        Seek(Length > 0 ? Math.Max(0, newTime) : newTime, withCallbacks);
        if (withCallbacks && !wasDone && IsDone) onComplete?.Invoke();
    }

    /// <summary>Seeks to the given time, and completes all loops on the way. Invokes their callbacks if withCallbacks is set.</summary>
    private void Seek(double to, bool withCallbacks)
    {
        if (!started)
        {
            started = true;
            time = 0;
            Begin();
            if (withCallbacks) onStart?.Invoke();
        }

        var length = (double)Length;
        if (length <= 0)
        {
            // Without a length, a tween jumps from its start state (any negative time) to its end state (time 0).
            time = Math.Min(to, 0);
            Show((float)time, withCallbacks);
            if (withCallbacks && time >= 0) onStep?.Invoke();
            return;
        }

        if (to > time) CompleteLoops(to, length, withCallbacks);
        time = to;
        Show(SecondsInLoop(to, length), withCallbacks);
    }

    /// <summary>Completes the loops that end before the given time.</summary>
    private void CompleteLoops(double to, double length, bool withCallbacks)
    {
        var loop = (long)Math.Floor(time / length + Rounding);
        var lastLoop = (long)Math.Floor(to / length + Rounding);

        // After a very long frame, only one loop is completed.
        if (lastLoop - loop > MaxLoopsPerFrame) loop = lastLoop - 1;
        for (; loop < lastLoop; loop++)
        {
            Show(RunsBackwards(loop) ? 0 : (float)length, withCallbacks);
            if (withCallbacks) onStep?.Invoke();
            if (!IsAlive) return;
            var hasNextLoop = loopCount < 0 || loop + 1 < loopCount;
            if (hasNextLoop && loopKind == TweenLoop.Restart) RestartLoop();
        }
    }

    /// <summary>Converts a time of the tween to a time within its loop. In a loop that plays backwards, the result decreases.</summary>
    private float SecondsInLoop(double time, double length)
    {
        var loop = Math.Floor(time / length + Rounding);
        if (loopCount > 0 && loop >= loopCount) loop = loopCount - 1;
        var seconds = Math.Clamp(time - loop * length, 0, length);
        return (float)(RunsBackwards(loop) ? length - seconds : seconds);
    }

    private bool RunsBackwards(double loop) => loopKind == TweenLoop.Yoyo && loop % 2 == 1;

    /// <summary>Advances the tween by some seconds, and finishes it at its end.</summary>
    private void Advance(float delta)
    {
        if (owner is not null && !owner.IsAlive)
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

        // An endless tween of length 0 completes one loop in each frame.
        if (Length <= 0 && loopCount < 0)
        {
            Seek(0, withCallbacks: true);
            return;
        }

        Seek(Math.Clamp(to, 0, TotalLength), withCallbacks: true);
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

    /// <summary>Advances all tweens of the given clock.</summary>
    internal static void Advance(TweenClock clock, float delta)
    {
        if (delta <= 0) return;

        // Tweens that are started during this loop advance from the next call on.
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
                EngineLog.Exception(error, tween.owner);
            }
        }

        // Remove the tweens that have stopped. Once `listed` is false, they are added again when they continue.
        foreach (var tween in playing) tween.listed = tween.IsPlaying;
        playing.RemoveAll(static tween => !tween.listed);
    }

    internal static void Clear()
    {
        foreach (var tween in playing) tween.Discard();
        playing.Clear();
    }
}
