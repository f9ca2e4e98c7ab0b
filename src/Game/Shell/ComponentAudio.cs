using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>Gives a control its sound.</summary>
public sealed class ComponentAudio : Component
{
    public Component? component;
    public string eventId = "button";

    protected override void Start()
    {
        if (component is not IClickable clickable) return;
        clickable.OnClick += () =>
        {
            if (SoundManager.Instance is { IsAlive: true } manager) manager.ProcessEvent(eventId);
        };
    }
}
