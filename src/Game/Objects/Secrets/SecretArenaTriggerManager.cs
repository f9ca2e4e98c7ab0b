namespace Rollendra.Game.Objects;

/// <summary>Chains the pads below it: each wakes the next, and whoever leaves them all has to begin again.</summary>
public sealed class SecretArenaTriggerManager : Component
{
    /// <summary>Not a count: a pad that went to sleep just as it was entered reports only its exit.</summary>
    private readonly HashSet<SecretAreaTrigger> touchingArenas = [];
    private List<SecretAreaTrigger> pads = [];

    /// <summary>The pad that may wake the next.</summary>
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

    private void OnPadEntered(SecretAreaTrigger pad)
    {
        if (pads[index] == pad && index < pads.Count - 1) pads[++index].Active = true;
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
