/*
 * Start subscribes to the given control's click event, and each click passes eventId to the sound
 * manager.
 */
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>Plays a sound when a control is clicked.</summary>
public sealed class ComponentAudio : Component
{
    public Component? component;
    public string eventId = "button";

    protected override void Start()
    {
        // The component is checked only here, so one assigned after Start stays silent.
        if (component is not IClickable clickable) return;
        clickable.OnClick += () =>
        {
            if (SoundManager.Instance is { IsAlive: true } manager) manager.ProcessEvent(eventId);
        };
    }
}
