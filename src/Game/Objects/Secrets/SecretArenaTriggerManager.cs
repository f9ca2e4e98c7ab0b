namespace Rollendra.Game.Objects;

/// <summary>Chains the pads among its children: each activates the next, and a ball that leaves them all has to begin again.</summary>
public sealed class SecretArenaTriggerManager : Component
{
    /// <summary>
    /// The pads that balls touch. The chain restarts when there are none. A set instead of a counter, because a pad that is
    /// deactivated just as a ball enters only raises Exit.
    /// </summary>
    private readonly HashSet<SecretAreaTrigger> touchingArenas = [];
    private List<SecretAreaTrigger> pads = [];

    /// <summary>The index of the last active pad. When a ball touches it, the next pad becomes active.</summary>
    private int index;

    protected override void Awake()
    {
        pads = GetComponentsInChildren<SecretAreaTrigger>();
        foreach (var pad in pads)
        {
            pad.Enter += OnPadEntered;
            pad.Exit += OnPadLeft;
        }

        Restart();
    }

    /// <summary>Activates the next pad if a ball touches the last active one.</summary>
    private void OnPadEntered(SecretAreaTrigger pad)
    {
        var hasNext = index < pads.Count - 1;
        if (pads[index] == pad && hasNext)
        {
            index++;
            pads[index].Active = true;
        }

        touchingArenas.Add(pad);
    }

    private void OnPadLeft(SecretAreaTrigger pad)
    {
        touchingArenas.Remove(pad);
        if (touchingArenas.Count == 0) Restart();
    }

    private void Restart()
    {
        index = 0;
        for (var i = 0; i < pads.Count; i++) pads[i].Active = i == 0;
    }
}
