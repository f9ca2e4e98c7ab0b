using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>A control's settings for navigation with keys and gamepads.</summary>
public sealed class UiNavElement : Component
{
    [Stored] private bool preSelected;

    /// <summary>
    /// Whether the element selects itself whenever it's enabled. If this is set while it's enabled, it does so at the end of the frame.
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

    /// <summary>Returns a control's element, and adds one if there is none.</summary>
    public static UiNavElement For(Component control) => For(control.SceneObject);

    public static UiNavElement For(SceneObject control) => control.GetOrAddComponent<UiNavElement>();

    protected override void OnEnable() => SelectIfWanted();

    private void SelectIfWanted()
    {
        if (preSelected) EventSystem.Select(SceneObject);
    }
}
