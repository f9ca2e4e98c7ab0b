using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets other blocks react to balls that enter or leave. Levels store the name of this class, so don't rename it.</summary>
public sealed class TriggerBlockFragment : BlockFragment
{
    /// <summary>The volume that detects the balls. Set by the template.</summary>
    public new TriggerBlock? trigger;

    /// <summary>The events that other blocks can be connected to.</summary>
    private readonly List<ITrigger> events = [];

    public override string Name => "trigger";
    public override IEnumerable<IBlockAttribute> Attributes => [];
    public override IEnumerable<ITrigger> Triggers => events;

    protected override void Awake()
    {
        if (trigger is not { } volume) return;
        var enter = new Trigger(this, "OnEnter");
        var exit = new Trigger(this, "OnExit");
        volume.OnEnterEvent += enter.Fire;
        volume.OnExitEvent += exit.Fire;
        events.AddRange([enter, exit]);
    }
}
