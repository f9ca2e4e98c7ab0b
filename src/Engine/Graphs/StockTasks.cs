using Rollendra.Engine.Tweens;

namespace Rollendra.Engine.Graphs;

/// <summary>Calls a function once.</summary>
public sealed class Call(Action action) : ActionTask
{
    protected override void OnExecute()
    {
        action();
        EndAction();
    }
}

/// <summary>Sets a variable while its state is active, and restores the previous value afterwards.</summary>
public sealed class Hold<T>(Variable<T> variable, T value) : ActionTask
{
    private T previousValue = default!;

    protected override void OnExecute()
    {
        previousValue = variable.Value;
        variable.Value = value;
    }

    protected override void OnStop() => variable.Value = previousValue;
}

/// <summary>Plays a tween on the physics clock, and ends with it. If the state is left earlier, the tween is stopped.</summary>
public sealed class PlayTween(Variable<Tween?> tween) : ActionTask
{
    protected override void OnExecute() => tween.Value?.On(TweenClock.Physics).Play();

    protected override void OnUpdate()
    {
        if (tween.Value is not { IsPlaying: true }) EndAction();
    }

    protected override void OnStop() => tween.Value?.Kill();
}

/// <summary>A condition that calls a function.</summary>
internal sealed class FunctionCondition(Func<bool> condition) : ConditionTask
{
    public override bool Check() => condition();
}
