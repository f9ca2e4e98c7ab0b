using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets other blocks react to the balls in a trigger block. Levels store the name of this class.</summary>
public sealed class TriggerBlockFragment : BlockFragment
{
    /// <summary>Set by the template.</summary>
    public new TriggerBlock? trigger;

    private readonly List<ITrigger> triggers = [];

    public override string Name => "trigger";
    public override IEnumerable<IBlockAttribute> Attributes => [];
    public override IEnumerable<ITrigger> Triggers => triggers;

    protected override void Awake()
    {
        if (trigger is null) return;
        var enter = new Trigger(this, "OnEnter");
        var exit = new Trigger(this, "OnExit");
        trigger.OnEnterEvent += enter.Fire;
        trigger.OnExitEvent += exit.Fire;
        triggers.AddRange([enter, exit]);
    }
}
