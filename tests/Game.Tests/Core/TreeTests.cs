/*
 * Checks storing, comparing, pruning and searching of TreeNode and BinaryTreeNode. Trees are
 * written as short texts: Tree parses such a text into nodes, the test changes or queries them,
 * and Text writes the result back for comparison. Items and shape both count for equality, which
 * the storing tests rely on when they compare a tree with its copy.
 */
using Newtonsoft.Json.Linq;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class TreeTests
{
    /// <summary>"R(A(A1)B)" gives R with children A and B, and A1 below A.</summary>
    private static TreeNode<string> Tree(string text)
    {
        // The top of the stack is the node that receives the next child, and last is the node
        // added most recently. For "R(A(A1)B)", each "(" pushes last, so A1 lands below A, and ")"
        // pops A, so B lands below R. Spaces match nothing and merely separate names.
        var open = new Stack<TreeNode<string>>();
        var top = new TreeNode<string>("");
        var last = top;
        open.Push(top);
        foreach (var part in System.Text.RegularExpressions.Regex.Matches(text, @"[()]|\w+").Select(match => match.Value))
        {
            if (part == "(") open.Push(last);
            else if (part == ")") open.Pop();
            else last = open.Peek().AddChild(part);
        }

        // The nameless top only gives the first name a parent to be added to, so a text needs
        // exactly one root.
        return top.Children[0];
    }

    /// <summary>
    /// Siblings are joined by a space and a leaf has no brackets, so expected texts must be written
    /// that way.
    /// </summary>
    private static string Text(TreeNode<string> node) =>
        node.Children.Count == 0 ? node.Item : $"{node.Item}({string.Join(" ", node.Children.Select(Text))})";

    [Fact]
    public void A_tree_can_be_stored_with_both_profiles()
    {
        foreach (var profile in new[] { JsonProfiles.Plain(), JsonProfiles.Catalogue() })
        {
            var tree = Tree("R(A(A1 A2)B)");
            // A null item has to survive the round trip with either profile.
            tree.Item = null;

            Assert.Equal(tree, Utils.FromJson<TreeNode<string>>(Utils.ToJson(tree, profile), profile));
        }

        // A leaf is stored without "Children", so reading must cope with the property being
        // absent, and below also with it being null.
        var stored = JObject.Parse(Utils.ToJson(Tree("R(A)"))!);
        Assert.Equal(["Item", "Children"], stored.Properties().Select(property => property.Name));
        Assert.Equal("""{"Item":"A"}""", stored["Children"]![0]!.ToString(Newtonsoft.Json.Formatting.None));
        Assert.Empty(Utils.FromJson<TreeNode<string>>("""{ "Item": "A", "Children": null }""")!.Children);
    }

    [Theory]
    [InlineData("R(A B)", "R(A B)", true)]
    [InlineData("R(A B)", "R(B A)", false)]
    [InlineData("R(A B)", "R(A(B))", false)]
    [InlineData("R(A)", "R(A B)", false)]
    public void Trees_equal_by_items_and_shape(string a, string b, bool equal)
    {
        Assert.Equal(equal, Tree(a) == Tree(b));
        // Equal trees must share a hash code. Unequal ones may collide, so nothing is asked of
        // them.
        if (equal) Assert.Equal(Tree(a).GetHashCode(), Tree(b).GetHashCode());
    }

    [Fact]
    public void Comparing_with_null_is_safe()
    {
        // The declared type makes == and != use the operators of TreeNode, which must accept null
        // on either side.
        TreeNode<string>? none = null;
        Assert.True(none == null);
        Assert.True(none != Tree("R"));
        Assert.False(Tree("R") == none);
    }

    /// <summary>
    /// Children are handled before their parent: once A1 is gone, A is childless and goes too,
    /// while B stays because B1 isn't marked. The root can't remove itself, so the result true
    /// tells the caller that it is marked and childless, as in the last row.
    /// </summary>
    [Theory]
    [InlineData("R(A(A1)B)", "A,A1", "R(B)")]
    [InlineData("R(A(A1)B(B1))", "A,A1,B", "R(B(B1))")]
    [InlineData("R(A)", "R,A", "R")]
    public void Marked_nodes_are_removed_if_no_children_remain(string tree, string marked, string left)
    {
        var root = Tree(tree);
        Assert.Equal(left == "R", root.RemoveRecursive(marked.Split(',').Contains));
        Assert.Equal(left, Text(root));
    }

    /// <summary>
    /// A is dropped in the first row, and A1 and A2 take its place in front of B. X isn't kept
    /// either and has no children to move up.
    /// </summary>
    [Theory]
    [InlineData("R(A(A1(X)A2)B)", "R,A1,A2,B", "R(A1 A2 B)")]
    [InlineData("R(A(A1))", "R,A", "R(A)")]
    public void Filtering_moves_remaining_nodes_up(string tree, string kept, string left) =>
        Assert.Equal(left, Text(Tree(tree).Filter(kept.Split(',').Contains)));

    [Fact]
    public void Nodes_can_be_listed_found_skipped_and_removed()
    {
        var tree = Tree("R(A(X A2)X(C))");

        Assert.Throws<ArgumentException>(() => tree.Filter(item => item != "R")); // The root has to stay.
        // Children come before their parent, and the root itself is not listed.
        Assert.Equal(["X", "A2", "A", "C", "X"], tree.AllChildren.Select(node => node.Item));
        Assert.Empty(tree.GetNode("X")!.Children); // the first X, below A
        Assert.Null(tree.GetNode("Y"));
        // A stays but loses its children in the result. The tree itself keeps them, as the text at
        // the end shows.
        Assert.Equal("R(A X(C))", Text(tree.SkipBelow(item => item == "A")));

        // Removes an equal child.
        Assert.True(tree.RemoveChild(Tree("X(C)")));
        // The other X is no direct child of R and has no C below it, so nothing equal is left to
        // remove.
        Assert.False(tree.RemoveChild(Tree("X(C)")));
        Assert.Equal("Item: R, Children: Item: A, Children: Item: X,Item: A2", tree.ToString());
    }

    [Fact]
    public void Binary_trees_can_be_stored_and_compared()
    {
        var tree = new BinaryTreeNode<string>("split", new BinaryTreeNode<string>("blocks"), null);
        var copy = Utils.FromJson<BinaryTreeNode<string>>(Utils.ToJson(tree))!;

        Assert.True(tree == copy);
        Assert.Equal(tree.GetHashCode(), copy.GetHashCode());
        Assert.Equal("blocks", Assert.Single(copy.AllChildren).Item);
        // The same child on the other side makes a different tree.
        Assert.False(tree == new BinaryTreeNode<string>("split", null, new BinaryTreeNode<string>("blocks")));
    }
}
