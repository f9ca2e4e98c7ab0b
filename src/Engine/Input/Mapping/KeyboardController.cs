namespace Rollendra.Engine.Input;

/// <summary>Represents the keyboard for its players. Several players can share it.</summary>
public sealed class KeyboardController() : InputController("Keyboard", "keyboard", InputDeviceType.Keyboard, 0)
{
    public override float Value(ElementBinding binding) => Keyboard.Keys.IsDown((int)binding.Key) ? 1 : 0;

    public override bool WentDown(ElementBinding binding) => Keyboard.Keys.WentDown((int)binding.Key);
}
