using Rollendra.Game.Ui;

namespace Rollendra.Game.Scripting;

/// <summary>Shows or hides an object when a button is clicked.</summary>
public sealed class ToggleObjectActive : Component
{
    public IClickable? button;
    public SceneObject? target;

    /// <summary>Whether a click shows the target or hides it.</summary>
    public bool active;

    protected override void Start() => button?.OnClick += Apply;

    protected override void OnDestroy() => button?.OnClick -= Apply;

    private void Apply()
    {
        if (target is { IsAlive: true }) target.Active = active;
    }
}
