using Rollendra.Engine.Scene;
namespace Rollendra.Engine.Ui;
public class TextField : Component
{
    internal bool TakeKey(KeyInput key) => false;
    internal void Type(string text) { }
}
