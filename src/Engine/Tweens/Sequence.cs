using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Tweens;

/// <summary>Tweens, pauses and calls on one timeline. The sequence's own ease applies to this timeline as a whole.</summary>
public sealed class Sequence : Tween
{
    /// <summary>Any time below 0 means the state before the start; see <see cref="Tween.Show"/>.</summary>
    private const double BeforeAll = -1;

    private readonly List<Step> steps = [];
    private double length;

    /// <summary>Where the tween that was added last begins.</summary>
    private double lastStart;

    /// <summary>The time on the timeline that was shown last.</summary>
    private double shown = BeforeAll;

    private sealed record Step(double Start, Tween? Tween, Action? Call)
    {
        public double End => Tween == null ? Start : Start + Tween.LengthWithDelay;
    }

    internal Sequence() => Eased(Ease.Linear);

    public override float Length => (float)length;

    /// <summary>After everything so far.</summary>
    public Sequence Append(Tween tween) => Insert(length, tween);

    /// <summary>Together with the tween added last.</summary>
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

    protected override void Begin() => shown = BeforeAll;

    protected override void BeginPassAnew()
    {
        for (var i = steps.Count - 1; i >= 0; i--) steps[i].Tween?.SeekFromStart(BeforeAll, calls: false);
        shown = BeforeAll;
    }

    protected override void Show(float secondsOfPass, bool calls)
    {
        var to = length > 0 ? Curve.Evaluate((float)(secondsOfPass / length)) * length : secondsOfPass;
        var from = shown;
        shown = to;
        if (to > from) ShowForwards(from, to, calls);
        else if (to < from) ShowBackwards(from, to, calls);
    }

    /// <summary>Shows all steps that have begun by now, and makes the calls that were passed on the way.</summary>
    private void ShowForwards(double from, double to, bool calls)
    {
        for (var i = 0; i < steps.Count && steps[i].Start <= to; i++)
        {
            var step = steps[i];
            if (step.Tween == null)
            {
                if (calls && step.Start > from) step.Call!();
            }
            else if (!step.Tween.IsDone)
            {
                step.Tween.SeekFromStart(to - step.Start, calls);
            }
        }
    }

    /// <summary>Undoes the steps that lie after the new time, the last one first.</summary>
    private void ShowBackwards(double from, double to, bool calls)
    {
        for (var i = steps.Count - 1; i >= 0; i--)
        {
            var step = steps[i];
            if (step.Start > from || step.End < to) continue;
            if (step.Tween == null)
            {
                if (calls && step.Start < from) step.Call!();
            }
            else
            {
                step.Tween.SeekFromStart(to > step.Start ? to - step.Start : BeforeAll, calls);
            }
        }
    }
}
