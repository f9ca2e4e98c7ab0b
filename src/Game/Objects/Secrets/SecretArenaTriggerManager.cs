namespace Rollendra.Game.Objects;

/// <summary>Chains the pads among its children: each activates the next, and a ball that leaves them all has to begin again.</summary>
public sealed class SecretArenaTriggerManager : Component
{
    /// <summary>A set and not a count, because a pad that is deactivated just as a ball enters raises only the exit event.</summary>
    private readonly HashSet<SecretAreaTrigger> touchingArenas = [];
    private List<SecretAreaTrigger> pads = [];

    /// <summary>The index of the pad that may activate the next one.</summary>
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

    /// <summary>Activates the next pad if this one is the last that is active.</summary>
    private void OnPadEntered(SecretAreaTrigger pad)
    {
        var isNextInChain = pads[index] == pad && index < pads.Count - 1;
        if (isNextInChain)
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
