using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>A control's settings for navigation with keys and gamepads.</summary>
public sealed class UiNavElement : Component
{
    [Stored] private bool preSelected;

    /// <summary>
    /// Whether the control gets the focus whenever it's enabled. If this is set while it's enabled already, it gets the focus at the end of
    /// the frame.
    /// </summary>
    public bool PreSelected
    {
        get => preSelected;
        set
        {
            preSelected = value;
            if (value && Running) After(Wait.EndOfFrame, SelectIfWanted);
        }
    }

    /// <summary>Returns the control's navigation settings, and adds them if there are none.</summary>
    public static UiNavElement For(Component control) => For(control.SceneObject);

    public static UiNavElement For(SceneObject control) => control.GetOrAddComponent<UiNavElement>();

    protected override void OnEnable() => SelectIfWanted();

    private void SelectIfWanted()
    {
        if (preSelected) EventSystem.Select(SceneObject);
    }
}
