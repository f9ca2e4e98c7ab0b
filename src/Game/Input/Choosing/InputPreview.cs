using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Input;

/// <summary>Shows the direction in which a player steers at this moment.</summary>
public sealed class InputPreview : Component, IUiBinding<PlayerSlot>
{
    /// <summary>Never raised: the preview only shows a value.</summary>
    public event Action<PlayerSlot> OnValueChanged
    {
        add { }
        remove { }
    }

    public DirectionUi DirectionUi { get; private set; } = null!;

    /// <summary>The player whose steering is shown. For the slot None, the indicator isn't updated.</summary>
    public PlayerSlot Value
    {
        get;
        set
        {
            field = value;
            DirectionUi.Color = PlayerSwitchboxItem.ColorOf(value);
        }
    }

    public static InputPreview Create()
    {
        var dial = Widgets.View<DirectionUi>();
        return dial.SceneObject.AddComponent<InputPreview>().With(preview => preview.DirectionUi = dial);
    }

    protected override void Update()
    {
        if (Value != PlayerSlot.None) DirectionUi.Direction = ActionInputManager.GetPlayerInput(Value);
    }
}
