using Rollendra.Engine.Tweens;

namespace Rollendra.Engine.Graphs;

/// <summary>Runs some code and ends.</summary>
public sealed class Call(Action action) : ActionTask
{
    protected override void OnExecute()
    {
        action();
        EndAction();
    }
}

/// <summary>Gives a variable a value for as long as the state lasts.</summary>
public sealed class Hold<T>(Variable<T> variable, T value) : ActionTask
{
    private T before = default!;

    protected override void OnExecute()
    {
        before = variable.Value;
        variable.Value = value;
    }

    protected override void OnStop() => variable.Value = before;
}

/// <summary>Plays a tween in physics steps, like the graph, and ends when the tween does. Leaving the state ends the tween.</summary>
public sealed class PlayTween(Variable<Tween?> tween) : ActionTask
{
    protected override void OnExecute() => tween.Value?.On(TweenClock.Physics).Play();

    protected override void OnUpdate()
    {
        if (tween.Value is not { IsPlaying: true }) EndAction();
    }

    protected override void OnStop() => tween.Value?.Kill();
}

/// <summary>A condition that is checked by a function.</summary>
internal sealed class Ask(Func<bool> question) : ConditionTask
{
    public override bool Check() => question();
}
