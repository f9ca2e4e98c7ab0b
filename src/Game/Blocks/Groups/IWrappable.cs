namespace Rollendra.Game.Blocks;

/// <summary>An attribute that can make another one of its type, which stands for several attributes.</summary>
internal interface IWrappable
{
    IBlockAttribute Wrap(string name, IBlockAttribute[] attributes);
}
