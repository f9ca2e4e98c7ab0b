/*
 * A component that declines each key event, since Take returns false.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
namespace Rollendra.Engine.Ui;
public class TextField : Component
{
    internal bool Take(in KeyEvent key) => false;
}
