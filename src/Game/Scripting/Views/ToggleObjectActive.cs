using Rollendra.Game.Ui;

namespace Rollendra.Game.Scripting;

/// <summary>Lets a button show a panel, or hide it.</summary>
public sealed class ToggleObjectActive : Component
{
    public IClickable? button;
    public SceneObject? target;

    /// <summary>Whether a click switches the target on or off.</summary>
    public bool active;

    protected override void Start() => button?.OnClick += Apply;

    protected override void OnDestroy() => button?.OnClick -= Apply;

    private void Apply()
    {
        if (target is { IsAlive: true }) target.Active = active;
    }
}
