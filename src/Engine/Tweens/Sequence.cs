using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Tweens;

/// <summary>Tweens, pauses and callbacks on one timeline. The sequence's own ease applies to this timeline as a whole.</summary>
public sealed class Sequence : Tween
{
    /// <summary>Any time below 0 means the state before the start; see <see cref="Tween.Show"/>.</summary>
    private const double BeforeStart = -1;

    private readonly List<Step> steps = [];
    private double length;

    /// <summary>Start time of the tween that was added last.</summary>
    private double lastStart;

    /// <summary>The time on the timeline that <see cref="Show"/> has reached.</summary>
    private double shown = BeforeStart;

    private sealed record Step(double Start, Tween? Tween, Action? Callback)
    {
        public double End => Tween == null ? Start : Start + Tween.LengthWithDelay;
    }

    internal Sequence() => Eased(Ease.Linear);

    public override float Length => (float)length;

    /// <summary>Adds a tween at the end.</summary>
    public Sequence Append(Tween tween) => Insert(length, tween);

    /// <summary>Adds a tween that starts together with the last one.</summary>
    public Sequence Join(Tween tween) => Insert(lastStart, tween);

    public Sequence Insert(double time, Tween tween)
    {
        tween.Nest();
        if (!double.IsFinite(tween.LengthWithDelay))
            throw new ArgumentException("An endless tween has no place in a sequence.", nameof(tween));
        Add(new Step(time, tween, null));
        lastStart = time;
        return this;
    }

    public Sequence AppendInterval(float seconds)
    {
        length += MathF.Max(seconds, 0);
        return this;
    }

    public Sequence PrependInterval(float seconds)
    {
        for (var i = 0; i < steps.Count; i++) steps[i] = steps[i] with { Start = steps[i].Start + seconds };
        length += seconds;
        lastStart += seconds;
        return this;
    }

    public Sequence AppendCall(Action call) => InsertCall(length, call);

    public Sequence InsertCall(double time, Action call)
    {
        Add(new Step(time, null, call));
        return this;
    }

    private void Add(Step step)
    {
        var index = steps.FindLastIndex(other => other.Start <= step.Start) + 1;
        steps.Insert(index, step);
        length = Math.Max(length, step.End);
    }

    protected override void Begin() => shown = BeforeStart;

    protected override void RestartLoop()
    {
        for (var i = steps.Count - 1; i >= 0; i--) steps[i].Tween?.SeekWithDelay(BeforeStart, withCallbacks: false);
        shown = BeforeStart;
    }

    protected override void Show(float secondsInLoop, bool withCallbacks)
    {
        var to = length > 0 ? Curve.Evaluate((float)(secondsInLoop / length)) * length : secondsInLoop;
        var from = shown;
        shown = to;
        if (to > from) ShowForwards(from, to, withCallbacks);
        else if (to < from) ShowBackwards(from, to, withCallbacks);
    }

    /// <summary>Shows all steps that have begun by now, and invokes the callbacks between the two times.</summary>
    private void ShowForwards(double from, double to, bool withCallbacks)
    {
        for (var i = 0; i < steps.Count && steps[i].Start <= to; i++)
        {
            var step = steps[i];
            if (step.Tween == null)
            {
                if (withCallbacks && step.Start > from) step.Callback!();
            }
            else if (!step.Tween.IsDone)
            {
                step.Tween.SeekWithDelay(to - step.Start, withCallbacks);
            }
        }
    }

    /// <summary>Plays the steps between the two times backwards, the last one first.</summary>
    private void ShowBackwards(double from, double to, bool withCallbacks)
    {
        for (var i = steps.Count - 1; i >= 0; i--)
        {
            var step = steps[i];
            var hasNotBegun = step.Start > from;
            var staysDone = step.End < to;
            if (hasNotBegun || staysDone) continue;
            if (step.Tween == null)
            {
                if (withCallbacks && step.Start < from) step.Callback!();
            }
            else
            {
                // At the start of the step or earlier, the tween is undone completely.
                step.Tween.SeekWithDelay(to > step.Start ? to - step.Start : BeforeStart, withCallbacks);
            }
        }
    }
}
